#include "framework/screens/visit.hpp"

#include <utility>

#include "engine/run/app_events.hpp"
#include "framework/root/start_up.hpp"
#include "net/pipeline/server_time.hpp"

namespace {
struct Visits {
    int32_t begun = 0;
    int32_t lastSign = 0;  // when the player was certainly there
};
const PerWorld<Visits> visits;

// Whether that begins a new one.
bool noticePlayer() {
    constexpr int32_t hoursAway = 4 * 3600;
    int32_t last = std::exchange(visits->lastSign, ServerTime::Now());
    bool wasAway = last > 0 && ServerTime::Now() - last > hoursAway;
    visits->begun += wasAway;
    return wasAway;
}

const StartUp::Wiring visitWiring([] {
    Game::OnContextChange->add([](Object*, Object*) { noticePlayer(); });
    AppEvents::current().onPause.add([](bool paused) {
        if (noticePlayer() && !paused) (*Game::OnNewVisit)();
    });
});
}  // namespace

int32_t Game::visitsSoFar() {
    return visits->begun;
}

#include "framework/screens/visit.hpp"

#include "engine/input/input.hpp"
#include "engine/run/app_events.hpp"
#include "framework/root/start_up.hpp"
#include "net/pipeline/server_time.hpp"

namespace {
struct Visits {
    int32_t begun = 0;
    int32_t lastSign = 0;  // when the player was certainly there
};
const PerWorld<Visits> visits;

bool wasAway() {
    constexpr int32_t hoursAway = 4 * 3600;
    return visits->lastSign > 0 && Game::secondsStill() > hoursAway;
}

// Whether that begins a new one.
bool noticePlayer() {
    bool begins = wasAway();
    visits->begun += begins;
    visits->lastSign = ServerTime::Now();
    return begins;
}

void welcomeBack() {
    if (noticePlayer()) (*Game::OnNewVisit)();
}

const StartUp::Wiring visitWiring([] {
    Game::OnContextChange->add([](Object*, Object*) { noticePlayer(); });
    AppEvents::current().onPause.add([](bool paused) {
        if (!paused || !wasAway()) welcomeBack();  // it may be the device that falls asleep, hours after him
    });
    // A game that lay open in view all night was never paused.
    Input::current().onAct.add([](const InputAct& act) {
        if (act.kind != InputAct::Kind::Hover) welcomeBack();
    });
});
}  // namespace

int32_t Game::visitsSoFar() {
    return visits->begun;
}

int32_t Game::secondsStill() {
    return ServerTime::Now() - visits->lastSign;
}

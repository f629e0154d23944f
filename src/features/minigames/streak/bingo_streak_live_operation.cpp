#include "base/life/callback.hpp"
#include "features/liveops/core/live_operation.hpp"
#include "net/commands/round/round.hpp"
#include "net/pipeline/server_time.hpp"

// A week of the streak in the calendar. The server gives the player his row when it starts, and has the last word when
// it ends.
class BingoStreakLiveOperation : public LiveOperation {
    REGISTERED_CLASS
public:
    void init(ScheduledItem& item, Registry& registry) override {
        LiveOperation::init(item, registry);
        if (ended()) endTryAction();  // it was over before the game started, which the server may not have heard
    }

    void prepare() override {
        resetWith([this](Reply reply) { Server::BingoStreaksStart(id(), std::move(reply)); });
    }

    void changePlayer() override {
        LiveOperation::changePlayer();
        _endAsked = false;
    }

    void endTryAction() override {
        if (!schedulerDataRow()->getBool("ended") && !endPaused() && ServerTime::Now() >= endTime()) end();
    }

private:
    void end() override {
        if (std::exchange(_endAsked, true)) return;
        Server::BingoStreaksEnd(id(), whileAlive(this, [this](const ServerRequest&) { LiveOperation::end(); }));
    }

    void resume() override {
        _endAsked = false;
        LiveOperation::resume();
    }

    bool _endAsked = false;
};

const ClassInfo BingoStreakLiveOperation::info("BingoStreakLiveOperation", &LiveOperation::info,
                                               makes<BingoStreakLiveOperation>());

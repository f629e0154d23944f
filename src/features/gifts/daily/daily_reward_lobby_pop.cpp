#include "data/user/user.hpp"
#include "features/liveops/rollcalls/roll_call_location.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/root/game.hpp"
#include "lobby/queue/main_queue.hpp"

// On a lobby, beside its MainQueue: lets the Daily Gift pop up when it comes due while the player is there, as soon as
// no dialog is open. How often that may be is up to its roll call.
class dailyRewardLobbyPop : public MonoStateMachine {
    REGISTERED_CLASS
    class StateReady;
    class StatePending;

    void onCreated() override;
    void init();
    void decide();
};

const ClassInfo dailyRewardLobbyPop::info("dailyRewardLobbyPop", &MonoStateMachine::info, makes<dailyRewardLobbyPop>());

class dailyRewardLobbyPop::StateReady : public StateOf<dailyRewardLobbyPop> {
    void enter() override {
        // A frame later, since one dialog often opens the next as it closes.
        MonoModal::OnModalClose->add(this, [this](MonoModal&) { popSoon(); });
        popSoon();
    }

    void popSoon() {
        Game::WaitOneFrame(whileHere([this] { pop(); }));
    }

    void pop() {
        constexpr int32_t location = 19;
        if (std::exchange(_popping, true)) return;
        // It may have to wait until he has collected the gift elsewhere, and left this state.
        auto fire = [lobby = &_m->object()](Action next) {
            RollCallLocation::Make(location, std::move(next), lobby)->fire();
        };
        get<MainQueue>()->popUp(PopUpKind::Notice, fire, whileHere([this] { _popping = false; }));
    }

    bool _popping = false;
};

class dailyRewardLobbyPop::StatePending : public StateOf<dailyRewardLobbyPop> {
    // By the server's clock, which also runs while the game lies in the background.
    void enter() override {
        TickingTimer(this, 1, [this] { _m->decide(); });
    }
};

void dailyRewardLobbyPop::onCreated() {
    MonoStateMachine::onCreated();
    MainQueue& queue = *object().get<MainQueue>();
    queue.completed() ? init() : (void)queue.onQueueComplete.add(this, &dailyRewardLobbyPop::init);
}

void dailyRewardLobbyPop::init() {
    TabulonRowPtr gift = User::getDailyRewardListener();
    if (!gift) return;
    gift->onUpdate.add(this, [this](TabulonRow*) { decide(); });
    decide();
}

void dailyRewardLobbyPop::decide() {
    bool due = User::dailyRewardReset();
    if (due && !state<StateReady>()) toState<StateReady>();
    if (!due && !state<StatePending>()) toState<StatePending>();
}

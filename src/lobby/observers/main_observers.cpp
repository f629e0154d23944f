#include "lobby/observers/main_observers.hpp"

#include "common/analytics/analytics_manager.hpp"
#include "common/settings/constants.hpp"
#include "data/user/user.hpp"
#include "features/collections/looks/modal_unlocked_collections.hpp"
#include "features/puzzles/panel/placing.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/root/game.hpp"
#include "lobby/queue/main_queue.hpp"
#include "net/commands/live/contests.hpp"
#include "net/diagnostics/error_reporting.hpp"
#include "sync/conversion/item_conversion_sequence.hpp"
#include "sync/conversion/item_conversion_sync.hpp"
#include "sync/looks/customization_sync.hpp"
#include "sync/tournaments/daily_tournament_sync.hpp"

const ClassInfo MainObservers::info("MainObservers", &ContextObservers::info, makes<MainObservers>());

namespace {
int32_t pointsInHand() {
    TabulonRowPtr points = (*Game::Me())["currencies"]->get(Constants::Currencies::TournamentPointsId);
    return points ? points->getInt("amount") : 0;
}

void reportSilverTier(const ServerRequest* standing) {
    constexpr int64_t silver = 2;
    if (standing && (*standing)["myTier"].integer() == silver) AnalyticsManager::LogEvent("attribution_silver_token");
}
}  // namespace

class MainObservers::StatePause : public MonoState {
public:
    int _counter = 1;
};

class MainObservers::StateConvertItem : public StateOf<MainObservers> {
    void enter() override {
        get<ItemConversionSync>()->runPendingConversion(
            whileAlive(_m, [done = _m->beginWork()](const ServerRequest& reply) {
                if (!reply.wasSuccessful()) return done();
                ItemConversionSequence(reply, CanvasManager::Layer::TopMost).run(done);
            }));
    }
};

class MainObservers::StateConvertTournamentPoints : public StateOf<MainObservers> {
    void enter() override {
        _m->_pointsTried = pointsInHand();
        Server::DailyTournamentScoring(0, [done = _m->beginWork()](const ServerRequest& reply) {
            constexpr int reported = -2;
            if (reply.wasSuccessful()) DailyTournamentSync::GetDailyTournamentInfo(0, reportSilverTier);
            if (reply.code() == reported)
                ErrorReporting::ErrorOccured("Convert XP", LogKind::Error, -1, {}, {{"XP", pointsInHand()}});
            done();
        });
    }
};

class MainObservers::StateConvertCustomization : public StateOf<MainObservers> {
    // The next kind follows at once, which it would not while this dialog still counts as open.
    void enter() override {
        Helpers::showFirstUnlockedSlot(*get<CustomizationSync>(),
                                       [done = _m->beginWork()] { Game::WaitOneFrame(done); });
    }
};

class MainObservers::StatePuzzlePieceConvert : public StateOf<MainObservers> {
    void enter() override {
        _m->_piecesTried = PuzzlePlacing::piecesInHand();
        PuzzlePlacing::run(_m->beginWork());
    }
};

class MainObservers::StateIdle : public StateOf<MainObservers> {
    void enter() override {
        auto checkSoon = [this] { Game::WaitOneFrame(whileHere([this] { check(); })); };
        (*Game::Me())["currencies"]->onUpdate.add(this, [checkSoon](TabulonRow*) { checkSoon(); });
        Game::Me()->puzzleCbEvent.add(this, [checkSoon](const TabulonRowPtr&) { checkSoon(); });
        if (auto* looks = get<CustomizationSync>()) looks->onUnlockableCustomizationsAvailable.add(this, checkSoon);
        if (auto* items = get<ItemConversionSync>()) items->onConversionAvailable.add(this, checkSoon);
        check();
    }

    void check() {
        if (_m->_working) return;
        auto* items = get<ItemConversionSync>();
        if (items && items->hasPendingConversion()) return (void)toState<StateConvertItem>();
        if (pointsInHand() != _m->_pointsTried) _m->_pointsTried = 0;
        if (pointsInHand() > _m->_pointsTried) return (void)toState<StateConvertTournamentPoints>();
        auto* looks = get<CustomizationSync>();
        if (looks && looks->conversionPending()) {
            if (!isLobbyBusy()) return (void)toState<StateConvertCustomization>();
            checkLater();  // they would talk over a lesson or a dialog
        }
        if (PuzzlePlacing::piecesInHand() != _m->_piecesTried) _m->_piecesTried = 0;
        if (_m->_piecesTried == 0 && PuzzlePlacing::possible()) {
            if (!isPlayerBusy()) return (void)toState<StatePuzzlePieceConvert>();
            checkLater();
        }
        _m->allDone();
    }

    void checkLater() {
        if (std::exchange(_waitsForQuiet, true)) return;
        whenLobbyQuiet(whileHere([this] {
            _waitsForQuiet = false;
            check();
        }));
    }

    bool _waitsForQuiet = false;
};

class MainObservers::StateQueueInProgress : public StateOf<MainObservers> {
    void enter() override {
        auto* queue = get<MainQueue>();
        if (!queue || queue->completed()) return (void)toState<StateIdle>();
        queue->onQueueComplete.add(this, [this] { toState<StateIdle>(); });
    }
};

void MainObservers::onCreated() {
    MonoStateMachine::onCreated();
    *PauseOnAwake ? pause() : (void)toState<StateQueueInProgress>();
}

void MainObservers::pause() {
    if (auto* paused = state<StatePause>())
        ++paused->_counter;
    else
        toState<StatePause>();
}

void MainObservers::unpause(Action afterResume) {
    auto* paused = state<StatePause>();
    if (!paused) return;
    if (afterResume) unPauseAction = std::move(afterResume);
    _piecesTried = 0;  // a puzzle that has been claimed meanwhile has made way for another
    if (--paused->_counter == 0) toState<StateIdle>();
}

bool MainObservers::isPaused() const {
    return state<StatePause>() != nullptr;
}

bool MainObservers::isIdle() const {
    return isPaused() || (state() && !_working);
}

void MainObservers::queueTap(Action callback) {
    if (!state<StateQueueInProgress>()) return callback();
    _onQueueComplete = std::move(callback);
    toState<StateIdle>();
}

void MainObservers::keepTournamentToken(Object& token) {
    if (tournamentToken) tournamentToken->destroy();
    tournamentToken = &token;
}

// Gives what ends it.
Action MainObservers::beginWork() {
    _working = true;
    return once(whileAlive(this, [this] {
        _working = false;
        if (!isPaused()) toState<StateIdle>();
    }));
}

void MainObservers::allDone() {
    if (Action queueGoesOn = std::exchange(_onQueueComplete, {})) {
        toState<StateQueueInProgress>();
        queueGoesOn();
    }
    if (Action resumed = std::exchange(unPauseAction, {})) resumed();
    onObserversComplete();
}

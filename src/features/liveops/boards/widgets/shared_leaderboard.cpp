/*
 * Shows the standings of one operation out of several, under a heading and a countdown. init keeps
 * the candidates and calls load, whose StateLoading lets chooseOperation set _op. If that one runs
 * and has been joined, its standings are fetched and StateLoaded counts down to its end; otherwise
 * StatePreview waits. Both of these come back through the virtual load, so a derived widget can
 * put its own states in place. FetchStandings is static and depends only on its arguments, so
 * other panels can use it too.
 */
#include "features/liveops/boards/widgets/shared_leaderboard.hpp"

#include "common/content/content_slot.hpp"
#include "common/game/deferred.hpp"
#include "common/game/session.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "features/liveops/boards/model/room_leaderboard_operation.hpp"
#include "features/liveops/boards/rows/board_list.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "framework/core/countdown.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "net/pipeline/server_time.hpp"

const ClassInfo BoardWidget::info("BoardWidget", &MonoStateMachine::info, makes<BoardWidget>(),
                                  {field("_list", &BoardWidget::_list), field("_timeLeft", &BoardWidget::_timeLeft),
                                   field("_timer", &BoardWidget::_timer),
                                   field("_tournamentIdText", &BoardWidget::_tournamentIdText)});
const ClassInfo SharedLeaderboard::info("SharedLeaderboard", &BoardWidget::info, makes<SharedLeaderboard>(),
                                        {field("_title", &SharedLeaderboard::_title),
                                         field("_leagueName", &SharedLeaderboard::_leagueName),
                                         field("_emblem", &SharedLeaderboard::_emblem)},
                                        {method("tapInfo", &SharedLeaderboard::tapInfo)});

void BoardWidget::countDown(const MonoState& state, int32_t end, Action over) {
    if (_timer) _timer->setActive(true);
    _timeLeft.apply({timeUntil(end)});
    // The timer belongs to the state and stops with it. With an end of 1000, the tick at 999 only
    // updates the text, and the one at 1000 hides _timer and calls `over`. That call comes last
    // because it may leave the state.
    TickingTimer(&state, 1, [this, end, over = std::move(over)] {
        _timeLeft.apply({timeUntil(end)});
        if (ServerTime::Now() < end) return;
        if (_timer) _timer->setActive(false);
        over();
    });
}

void BoardWidget::showTournamentId(const Text& id) {
    _tournamentIdText->setText(id);
    _tournamentIdText->object().setActive(Game::Me()->isDev());
}

// States

class SharedLeaderboard::StateLoaded : public StateOf<SharedLeaderboard> {
    void enter() override {
        _m->_list->scrollToMe(1);
        _m->countDown(*this, _m->_op->endTime(), [this] { _m->load(); });
    }
};

class SharedLeaderboard::StateLoading : public StateOf<SharedLeaderboard> {
    void enter() override {
        _m->_list->clear();
        if (!_m->chooseOperation()) return _m->preview();
        _m->showHeading();
        FetchStandings(*_m->_op, *this, [this](Boards::Entries standings) {
            _m->_list->show(std::move(standings));
            toState<StateLoaded>();
        });
    }
};

// Waits until the operation has been joined, and asks for that at once, when it can be, and then now and again.
class SharedLeaderboard::StatePreview : public StateOf<SharedLeaderboard> {
    void enter() override {
        if (_m->_op) _m->_op->onReady.add(this, [this] { _m->load(); });
        // Works without an operation too: load then just looks through _ops again. The 5 seconds
        // give setupTournament time to be answered, and whileHere drops the delayed load if
        // onReady has already led out of this state.
        TickingTimer(this, RoomLeaderboardLiveOperation::lateStart, [this] {
            if (_m->_op) _m->_op->setupTournament();
            Game::DelayedCallback(whileHere([this] { _m->load(); }), 5);
        });
        if (_m->_op && _m->_op->active()) _m->_op->setupTournament();
    }
};

// The widget

void SharedLeaderboard::init(Operations ops) {
    _ops = std::move(ops);
    // Must come before the rest, which dereferences the entries without a test. The listener is
    // added only to a list that is not empty, because addLaterWeeks reads its front.
    std::erase(_ops, nullptr);
    if (!_ops.empty()) LiveOps::OnGathered->add(this, &SharedLeaderboard::addLaterWeeks);
    load();
}

// A device that has slept for long with its page open wakes in a week of which it had never heard.
void SharedLeaderboard::addLaterWeeks() {
    size_t known = _ops.size();
    for (LiveOperation* each : LiveOps::FindItemsByCategory(_ops.front()->category(), LiveOps::Which::All))
        if (auto* week = dynamic_cast<RoomLeaderboardLiveOperation*>(each); week && !std::ranges::count(_ops, week))
            _ops.push_back(week);
    // Loads anew only if a week was added and no board is running, so standings on show are not
    // interrupted. From two known weeks and three found, the size grows from 2 to 3 and the first
    // condition holds.
    if (_ops.size() > known && !(_op && _op->active())) load();
}

void SharedLeaderboard::load() {
    toState<StateLoading>();
}

void SharedLeaderboard::preview() {
    toState<StatePreview>();
}

// Sets _op on each path, also when it returns false. The first running operation wins, even if it
// has not been joined yet, so that the preview can wait for it. Otherwise the nearest future start
// is taken: at time 100, starts of 300, 200 and 50 give 200, as 50 is past. With none ahead, _op
// is null.
bool SharedLeaderboard::chooseOperation() {
    if (auto running = std::ranges::find_if(_ops, &LiveOperation::active); running != _ops.end()) {
        _op = *running;
        return _op->hasReset() && _op->tournament();
    }
    _op = nullptr;
    for (RoomLeaderboardLiveOperation* op : _ops)
        if (op->startTime() > ServerTime::Now() && (!_op || op->startTime() < _op->startTime())) _op = op;
    return false;
}

// Needs chooseOperation to have returned true, since the operation and its tournament type are
// used untested. Without a league, the name and the emblem stay as they are.
void SharedLeaderboard::showHeading() {
    if (_title) _title->setText(_op->tournamentType()->getString("name"));
    showTournamentId(std::to_string(_op->tournamentId()));
    _timeLeft.apply({timeUntil(_op->endTime())});
    TypeRowPtr league = _op->league();
    if (league && _leagueName) _leagueName->setText(league->getString("name"));
    if (league && _emblem) Helpers::SetContent(_emblem.get(), _op->leagueSprite());
}

void SharedLeaderboard::FetchStandings(RoomLeaderboardLiveOperation& op, const MonoState& state, Show show) {
    auto answered = [&op, &state, show](const ServerRequest& reply) {
        constexpr double pause = 5;
        const List& leaders = op.tournament()->leaders();
        // After a failure, leaders that the tournament already holds are still shown. Only a
        // failure without any leads to another request, while an empty list from a successful
        // reply counts as an answer.
        if (reply.wasSuccessful() || !leaders.empty())
            return show(Boards::ofTournament(leaders, reply["me"], keysOfRows(op)));
        Game::DelayedCallback(whileAlive(&state, [&op, &state, show] { FetchStandings(op, state, show); }), pause);
    };
    op.tournamentInfo(whileAlive(&state, answered), false, false);
}

Map SharedLeaderboard::keysOfRows(const RoomLeaderboardLiveOperation& op) {
    // A reward id below 1 counts as none: with rewardId 0 and rewardIdMembers 7, the rows get 7.
    return {{"rewardId", op.rewardId() >= 1 ? op.rewardId() : op.rewardIdMembers()},
            {"tournament_type", Value::box(op.tournamentType())},
            {"tier", op.leagueSprite()},
            {"objectType", op.objType()}};
}

void SharedLeaderboard::tapInfo() {
    if (_op && _op->data().has("modal_education_path"))
        MonoModal::Make(Convert::text(_op->data()["modal_education_path"]));
}

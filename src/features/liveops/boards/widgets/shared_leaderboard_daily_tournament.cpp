/*
 * Keeps the day's contest as two prepared lists and shows the one whose tab is chosen.
 * StateLoading asks until a complete reply of a contest that still runs arrives; StateLoaded then
 * draws it and counts down to the end, which leads back to StateLoading. A tap only flips
 * _showsLeaders and redraws from the kept lists, without a request. showChosenTab serves both
 * states and both taps, and looks at the current state to decide whether there is anything to
 * list.
 */
#include "features/liveops/boards/widgets/shared_leaderboard_daily_tournament.hpp"

#include "base/value/contents.hpp"
#include "common/game/deferred.hpp"
#include "common/game/session.hpp"
#include "data/user/user.hpp"
#include "features/liveops/boards/rows/board_list.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/tabs/tab_look.hpp"
#include "net/diagnostics/error_reporting.hpp"
#include "net/pipeline/server_request.hpp"
#include "net/pipeline/server_time.hpp"
#include "sync/tournaments/daily_tournament_sync.hpp"

const ClassInfo SharedLeaderboardDailyTournament::info(
    "SharedLeaderboardDailyTournament", &BoardWidget::info, makes<SharedLeaderboardDailyTournament>(),
    {field("_rankButtonActive", &SharedLeaderboardDailyTournament::_rankButtonActive),
     field("_leaderButtonActive", &SharedLeaderboardDailyTournament::_leaderButtonActive),
     field("_rankButtonResting", &SharedLeaderboardDailyTournament::_rankButtonResting),
     field("_leaderButtonResting", &SharedLeaderboardDailyTournament::_leaderButtonResting)},
    {method("tapRank", &SharedLeaderboardDailyTournament::tapRank),
     method("tapLeaders", &SharedLeaderboardDailyTournament::tapLeaders)});

class SharedLeaderboardDailyTournament::StateLoading : public StateOf<SharedLeaderboardDailyTournament> {
    void enter() override {
        _m->showChosenTab();
        ask();
    }
    void ask();
};

class SharedLeaderboardDailyTournament::StateLoaded : public StateOf<SharedLeaderboardDailyTournament> {
    void enter() override {
        _m->showChosenTab();
        _m->countDown(*this, _m->_endTime, [this] { toState<StateLoading>(); });
    }
};

// After a failure the reply may be that of a contest which is over.
void SharedLeaderboardDailyTournament::StateLoading::ask() {
    constexpr double pause = 5;
    DailyTournamentSync::GetDailyTournamentInfo(0, whileHere([this](const ServerRequest* reply) {
                                                    // fillTiers must be called first, because it sets
                                                    // the _endTime that is compared next. An end equal
                                                    // to the present is refused as well, since countDown
                                                    // would call it over at its first tick.
                                                    if (_m->fillTiers(reply) && _m->_endTime > ServerTime::Now())
                                                        toState<StateLoaded>();
                                                    else
                                                        Game::DelayedCallback(whileHere([this] { ask(); }), pause);
                                                }));
}

void SharedLeaderboardDailyTournament::onStarted() {
    BoardWidget::onStarted();
    toState<StateLoading>();
}

bool SharedLeaderboardDailyTournament::fillTiers(const ServerRequest* reply) {
    const Value& told = reply ? reply->parsed() : Value::nothing();
    List missing;
    for (const char* key : {"end", "tournamentId", "type", "nearby", "leaders", "tierUp", "tierDown", "rank",
                            "nextTierRank", "prevTierRank", "myTier", "nextTierId", "prevTierId"})
        if (told[key].none()) missing.add(key);
    // Checked before any member is written, so an incomplete reply leaves the former lists and end
    // time whole. Keys that are not read below count too: a reply that lacks only "nextTierId" is
    // refused.
    if (!missing.empty()) {
        ErrorReporting::ErrorOccured("Daily Tournament Info is missing some data!", LogKind::Error, -1, {},
                                     {{"Missing Keys", missing}});
        return false;
    }

    using namespace Boards;
    _endTime = whole(told["end"]);
    showTournamentId("#" + Convert::text(told["tournamentId"]).string());
    _rankDicts = around(listIn(told["nearby"]), Game::Me()->id(), whole(told["rank"]), whole(told["myTier"]));
    _leadersDicts = ofDailyLeaders(listIn(told["leaders"]), whole(told["rank"]));
    // A player outside the leaders gets his own row added to them, copied from the nearby list,
    // which must therefore be filled first. If he is in neither, nothing is added.
    if (!_leadersDicts.meIndex && _rankDicts.meIndex) _leadersDicts.addMine(_rankDicts.all[*_rankDicts.meIndex]);
    return true;
}

void SharedLeaderboardDailyTournament::tapRank() {
    // exchange returns the old value, so a tap on the tab that is already open redraws nothing.
    if (std::exchange(_showsLeaders, false)) showChosenTab();
}

void SharedLeaderboardDailyTournament::tapLeaders() {
    if (!std::exchange(_showsLeaders, true)) showChosenTab();
}

void SharedLeaderboardDailyTournament::showChosenTab() {
    showTab(_rankButtonActive.get(), _rankButtonResting.get(), !_showsLeaders);
    showTab(_leaderButtonActive.get(), _leaderButtonResting.get(), _showsLeaders);
    // While loading, the tabs still follow the taps but the list stays empty. StateLoaded calls
    // this from its own enter, so the machine must already count it as the current state by then.
    if (!state<StateLoaded>()) return _list->clear();
    // Neither list is moved from, because the next tap needs the other one and a later tap this
    // one again.
    _list->show(_showsLeaders ? _leadersDicts : _rankDicts);
    if (!_showsLeaders) _list->scrollToMe(1);
}

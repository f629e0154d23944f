#include "features/passes/salon/designer_pass_leaderboards.hpp"

#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "common/game/deferred.hpp"
#include "common/settings/constants_passes.hpp"
#include "common/settings/settings.hpp"
#include "engine/text/label.hpp"
#include "features/liveops/boards/rows/board_list.hpp"
#include "framework/tabs/shared_tab.hpp"
#include "sync/tournaments/tournament_sync.hpp"

using SalonBoards = SharedDesignerPassLeaderboards;

const ClassInfo SalonBoards::info("SharedDesignerPassLeaderboards", &MonoStateMachine::info, makes<SalonBoards>(),
                                  {field("_tabs", &SalonBoards::_tabs), field("_trayFrames", &SalonBoards::_trayFrames),
                                   field("_nobody", &SalonBoards::_nobody)},
                                  {method("tapSeasonalLeaderboard", &SalonBoards::tapSeasonalLeaderboard),
                                   method("tapAllTimeLeaderboard", &SalonBoards::tapAllTimeLeaderboard)});

// Brings the server's reply along.
class SalonBoards::StateLeaderboard : public StateOf<SalonBoards> {
    void enter() override {
        // A player who is not among the leaders gets a place after them only up to this rank.
        constexpr std::string_view SeasonShowLimit = "season_show_top_users_limit";
        Value me = parameters()["me"];
        if (me.ifMap() && Boards::whole(me["absoluteRank"]) > Helpers::settingInt(SeasonShowLimit, 0)) me = Value();
        _m->_trayFrames->show(Boards::ofTournament(listIn(parameters()["leaders"]), me, {}));
        _m->_nobody->setActive(_m->_trayFrames->entries().all.empty());
    }
};

// Brings the type of its tournament along. One that has just begun may not be there yet.
class SalonBoards::StateLoading : public StateOf<SalonBoards> {
    void enter() override {
        _m->_trayFrames->clear();
        _m->_nobody->setActive(false);
        load();
    }
    void load() {
        TournamentSync::SyncTournaments(whileHere([this] { ask(); }));
    }
    void loadAgain() {
        constexpr double pause = 5;
        Game::DelayedCallback(whileHere([this] { load(); }), pause);
    }
    void ask() {
        constexpr int32_t limit = 100;
        auto tournament = TournamentSync::FindCurrentTournamentByType(static_cast<int32_t>(parameters().integer()));
        if (!tournament) return loadAgain();
        auto show = [this](const ServerRequest& reply) {
            if (!reply.wasSuccessful()) return loadAgain();
            toState<StateLeaderboard>(Map{{"leaders", reply["leaders"]}, {"me", reply["me"]}});
        };
        tournament->getInfo(whileHere(show), false, false, true, limit);
    }
};

void SalonBoards::onStarted() {
    SharedTabController::Make(_tabs, *_tabs.at(0));
    _tabsSetup = true;
}

void SalonBoards::onEnabled() {
    MonoStateMachine::onEnabled();
    if (_tabsSetup) determineLeaderboard(_chosen);
}

void SalonBoards::determineLeaderboard(SeasonsTournamentTypeName kind) {
    using namespace Constants::DesignerPass;
    _chosen = kind;
    toState<StateLoading>(kind == SeasonsTournamentTypeName::Seasonal ? EventSeasonalTournamentTypeId
                                                                      : EventGlobalTournamentTypeId);
}

const ClassInfo ChickletDesignerPassLeaderboard::info("ChickletDesignerPassLeaderboard", &EntrantRow::info,
                                                      makes<ChickletDesignerPassLeaderboard>());

void ChickletDesignerPassLeaderboard::initData(const Map& leader) {
    _id = Convert::text(leader["object_id"]);
    showName(leader["name"]);
    _rankText->setText("#" + Boards::grouped(leader["rank"]).string());
    showMedal(Boards::whole(leader["rank"]));
    showScore(leader["score"]);
    showMe(Boards::whole(leader["is_me"]) == 1);
    leader["objectType"].text() == "alliance" ? showClub() : void(showPlayer());
}

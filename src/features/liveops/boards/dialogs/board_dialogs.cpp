#include "features/liveops/boards/dialogs/board_dialogs.hpp"

#include "common/content/content_slot.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "engine/text/label.hpp"
#include "features/liveops/boards/model/room_leaderboard_operation.hpp"
#include "features/liveops/boards/widgets/shared_leaderboard_tabbed.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/lists/mono_tray2.hpp"

const ClassInfo ModalDailyTournamentRank::info("ModalDailyTournamentRank", &MonoModalAnimated::info,
                                               makes<ModalDailyTournamentRank>());
const ClassInfo ModalLeague::info("ModalLeague", &MonoModalAnimated::info, makes<ModalLeague>(),
                                  {field("_leaderboard", &ModalLeague::_leaderboard)});
const ClassInfo ModalLeagueLadder::info("ModalLeagueLadder", &MonoModalAnimated::info, makes<ModalLeagueLadder>(),
                                        {field("_tray", &ModalLeagueLadder::_tray)});
const ClassInfo ModalTabbedTournament::info("ModalTabbedTournament", &MonoModal::info, makes<ModalTabbedTournament>(),
                                            {field("_leaderboard", &ModalTabbedTournament::_leaderboard)});

namespace {
const DialogSample tabbedSample("leaderboard with tabs", [] {
    constexpr int32_t dailyContest = 1;
    RoomLeaderboardLiveOperation* league = ModalLeague::joined();
    if (auto* modal = ModalTabbedTournament::Make())
        modal->leaderboard().init(league ? std::vector{league} : SharedLeaderboard::Operations(), dailyContest, false);
});
}  // namespace

std::vector<RoomLeaderboardLiveOperation*> ModalLeague::operations() {
    std::vector<RoomLeaderboardLiveOperation*> weeks;
    for (LiveOperation* each : LiveOps::FindItemsByCategory("league", LiveOps::Which::All))
        if (auto* week = dynamic_cast<RoomLeaderboardLiveOperation*>(each)) weeks.push_back(week);
    return weeks;
}

RoomLeaderboardLiveOperation* ModalLeague::joined() {
    for (RoomLeaderboardLiveOperation* week : operations())
        if (week->active() && week->hasReset()) return week;
    return nullptr;
}

void ModalLeague::make() {
    MonoModalAnimated::make();
    _leaderboard->init(operations());
}

void ModalLeagueLadder::make() {
    MonoModalAnimated::make();
    RoomLeaderboardLiveOperation* week = ModalLeague::joined();
    TypeRowPtr mine = week ? week->league() : nullptr;
    auto leagues = TypeSelect::Select("tournament_leagues")->sort("league_id");
    _tray->fillWith<MonoChicklet>(leagues, [&](MonoChicklet& rung, const TypeRowPtr& league) {
        rung.find<Label>("name")->setText(league->getString("name"));
        Helpers::SetContent(rung.find<Image>("book"), league->getRaw("content"));
        rung.find("mine")->setActive(mine && mine->id() == league->id());
    });
}

ModalTabbedTournament* ModalTabbedTournament::Make() {
    auto* modal = Helpers::Create<ModalTabbedTournament>("modal/modalTabbedTournament");
    if (modal) modal->make();
    return modal;
}

SharedLeaderboardTabbed& ModalTabbedTournament::leaderboard() const {
    return *_leaderboard;
}

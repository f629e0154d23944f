#include "features/liveops/boards/dialogs/modal_tourney_rewards.hpp"

#include "base/text/format.hpp"
#include "base/value/contents.hpp"
#include "common/content/content_slot.hpp"
#include "common/format/durations.hpp"
#include "common/game/deferred.hpp"
#include "common/game/session.hpp"
#include "common/rules/payouts.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "display/tokens/reward_counter.hpp"
#include "engine/scene/scene.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/payout/left_behind.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/liveops/boards/dialogs/modal_tournament_results.hpp"
#include "features/liveops/boards/rows/board_list.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/tabs/tab_look.hpp"
#include "net/commands/live/contests.hpp"
#include "net/pipeline/server_time.hpp"
#include "sync/tournaments/tournament_sync.hpp"

const ClassInfo ModalTourneyRewards::info(
    "ModalTourneyRewards", &MonoModalAnimated::info, makes<ModalTourneyRewards>(),
    {field("_textTitleTopPlayers", &ModalTourneyRewards::_textTitleTopPlayers),
     field("_textTitleTournaments", &ModalTourneyRewards::_textTitleTournaments),
     field("_noParticipation", &ModalTourneyRewards::_noParticipation),
     field("_tabArea", &ModalTourneyRewards::_tabArea), field("historyTab", &ModalTourneyRewards::historyTab),
     field("topPlayersTab", &ModalTourneyRewards::topPlayersTab),
     field("_historyTabResting", &ModalTourneyRewards::_historyTabResting),
     field("_topPlayersTabResting", &ModalTourneyRewards::_topPlayersTabResting),
     field("_claimAllButton", &ModalTourneyRewards::_claimAllButton),
     field("_trayTopPlayers2", &ModalTourneyRewards::_trayTopPlayers2),
     field("_trayTournamentRewards2", &ModalTourneyRewards::_trayTournamentRewards2)},
    {method("tapRecentTourneys", &ModalTourneyRewards::tapRecentTourneys),
     method("tapTopPlayers", &ModalTourneyRewards::tapTopPlayers), method("tapInfo", &ModalTourneyRewards::tapInfo),
     method("tapRefresh", &ModalTourneyRewards::tapRefresh), method("tapClaimAll", &ModalTourneyRewards::tapClaimAll)});
const ClassInfo ChickletTourneyReward::info(
    "ChickletTourneyReward", &MonoChicklet::info, makes<ChickletTourneyReward>(),
    {field("_textRank", &ChickletTourneyReward::_textRank), field("_textEndTime", &ChickletTourneyReward::_textEndTime),
     field("_textPromotion", &ChickletTourneyReward::_textPromotion),
     field("_contestName", &ChickletTourneyReward::_contestName),
     field("_payoutDisplay", &ChickletTourneyReward::_payoutDisplay),
     field("_tierImage", &ChickletTourneyReward::_tierImage)},
    {method("tapClaim", &ChickletTourneyReward::tapClaim), method("tapView", &ChickletTourneyReward::tapView)});

namespace {
TabulonRowSet& myPrizes() {
    return *(*Game::Me())["tournament_prizes"];
}

bool waitsToBeClaimed(const TabulonRow& prize) {
    return prize.getInt("tier_id") != 0 && prize.getInt("claimed") == 0;
}

Map withConversions() {
    return {{"item_conversions_auto", "1"}};
}

TypeRowPtr leagueOf(const TabulonRow& prize, std::string_view column) {
    return TournamentSync::FindLeague(prize.getInt("tournament_type"), prize.getInt(column));
}

// Of several the league's: that took him a week.
void nameContest(ModalItemsReceived& shown, const std::vector<TabulonRowPtr>& won) {
    auto named = std::ranges::find_if(won, [](auto& prize) { return leagueOf(*prize, "league") != nullptr; });
    if (named == won.end() && won.size() > 1) return;
    const TabulonRow& prize = named == won.end() ? *won.front() : **named;
    TypeRowPtr contest = TypeSelect::Select("tournaments", prize.getInt("tournament_type"));
    if (!contest) return;
    Text place = Format::grouped(prize.getInt("rank"));
    std::string title = StringLocalized("contest_won", {contest->getString("name"), place}).value().string();
    if (TypeRowPtr next = leagueOf(prize, "next_league"); next && next != leagueOf(prize, "league"))
        title += "\n" + StringLocalized("leaderboard_up", {next->getString("name")}).value().string();
    shown.setTitleText(title);
}

// Also when the dialog has gone meanwhile.
void handOverPrizes(const ServerRequest& reply) {
    if (!reply.wasSuccessful()) {
        const Value& meant = reply.data()["tournamentId"];  // none for all of them
        auto stillWaits = [&](const TabulonRowPtr& prize) {
            return waitsToBeClaimed(*prize) && (meant.none() || Convert::text(meant) == prize->rowKey());
        };
        return LeftBehind::handOverOrApologize(std::ranges::none_of(myPrizes().toList(), stillWaits));
    }
    auto countAgain = [] {
        for (auto* counter : Scene::current().findComponents<RewardCounter>(true)) counter->forceUpdate();
    };
    ModalItemsReceived::Make(Helpers::ServerRequestPayout(reply),
                             {.resumeUpdate = once(countAgain), .req = &reply, .autoClaim = true});
}
}  // namespace

void ModalTourneyRewards::handOverNew(Action next) {
    std::vector<TabulonRowPtr> won = myPrizes().toList();
    std::erase_if(won, [](auto& prize) { return !waitsToBeClaimed(*prize); });
    if (won.empty()) return next();
    auto show = [next, won](const ServerRequest& reply) {
        if (!reply.wasSuccessful()) return next();
        ModalItemsReceived* shown = ModalItemsReceived::Make(Helpers::ServerRequestPayout(reply), {.req = &reply});
        if (shown) nameContest(*shown, won);
        afterClosing(shown, [next] { whenNothingOpen(next); });
    };
    Server::DailyTournamentPayTier(whenFreeToSee(show), withConversions());
}

// The dialog

class ModalTourneyRewards::StateRecentTourneys : public StateOf<ModalTourneyRewards> {
    void enter() override {
        _m->showTabs(true);
        myPrizes().OnFrameAfterChange.add(this, [this] { update(); });
        update();
    }
    // Its rows follow their own changes.
    void update() {
        Boards::Entries entries;
        bool claimable = false;
        for (const TabulonRowPtr& prize : myPrizes().sort<int64_t>("end", TabulonRowSet::Order::Descending)) {
            entries.all.push_back({{"tournament_id", prize->getInt("tournament_id")}});
            claimable = claimable || waitsToBeClaimed(*prize);
        }
        _m->_noParticipation->setActive(entries.all.empty());
        _m->_claimAllButton->setInteractable(claimable);
        auto id = [](const Map& entry) { return entry["tournament_id"].integer(); };
        if (!std::ranges::equal(entries.all, _m->_trayTournamentRewards2->entries().all, {}, id, id))
            _m->_trayTournamentRewards2->show(std::move(entries));
    }
};

class ModalTourneyRewards::StateTopPlayers : public StateOf<ModalTourneyRewards> {
    void enter() override {
        _m->showTabs(false);
        if (!_m->_trayTopPlayers2->entries().all.empty()) return;
        Boards::Entries entries;
        for (const Value& score : listIn(_m->_topPlayersObj["scores"]))
            if (const Map* entry = score.ifMap())
                Convert::flag(score["isMe"]).value_or(false) ? entries.addMine(*entry) : entries.all.push_back(*entry);
        if (const Map* mine = _m->_topPlayersObj["myRecord"].ifMap(); mine && !entries.meIndex) entries.addMine(*mine);
        _m->_trayTopPlayers2->show(std::move(entries));
    }
};

class ModalTourneyRewards::StateLoading : public StateOf<ModalTourneyRewards> {
    void enter() override {
        constexpr int32_t boardType = 1, limit = 100;
        _m->showTabs(true);
        _m->_tabArea->setActive(false);
        auto show = [this](const ServerRequest& reply) {
            _m->_topPlayersObj = reply.parsed();
            _m->_tabArea->setActive(true);
            toState<StateRecentTourneys>();
        };
        ServerBase::PELeaderboardsTop(boardType, limit, whileHere(show), true);
    }
};

class ModalTourneyRewards::StateLoadingRefresh : public StateOf<ModalTourneyRewards> {
    void enter() override {
        _m->_tabArea->setActive(false);
        Game::DelayedCallback(whileHere([this] { toState<StateRecentTourneys>(); }), 1.5);
    }
    void exit() override {
        if (_m->_tabArea) _m->_tabArea->setActive(true);
    }
};

void ModalTourneyRewards::make() {
    MonoModalAnimated::make();
    restWhileAsked(*_claimAllButton, "DailyTournamentPayTier");
    toState<StateLoading>();
}

bool ModalTourneyRewards::busy() const {
    return state<StateLoading>() || state<StateLoadingRefresh>();
}

void ModalTourneyRewards::showTabs(bool history) {
    (history ? _textTitleTournaments : _textTitleTopPlayers).apply({});
    showTab(historyTab.get(), _historyTabResting.get(), history);
    showTab(topPlayersTab.get(), _topPlayersTabResting.get(), !history);
}

void ModalTourneyRewards::tapRecentTourneys() {
    if (!busy()) toState<StateRecentTourneys>();
}

void ModalTourneyRewards::tapTopPlayers() {
    if (!busy()) toState<StateTopPlayers>();
}

void ModalTourneyRewards::tapInfo() {
    ModalTopPlayerBreakdown::Make();
}

void ModalTourneyRewards::tapRefresh() {
    if (busy()) return;
    Server::DailyTournamentRefresh();
    toState<StateLoadingRefresh>();
}

void ModalTourneyRewards::tapClaimAll() {
    Server::DailyTournamentPayTier(handOverPrizes, withConversions());
}

// A row

class ChickletTourneyReward::StateLoading : public MonoState {};
class ChickletTourneyReward::StateClaim : public MonoState {};
class ChickletTourneyReward::StateNoReward : public MonoState {};
class ChickletTourneyReward::StateClaimed : public MonoState {};

void ChickletTourneyReward::initData(const Map& entry) {
    if (TabulonRowPtr row = myPrizes().get(entry["tournament_id"])) fillChickletData(row);
}

void ChickletTourneyReward::fillChickletData(const TabulonRowPtr& row) {
    _row = row;
    _updates = row->onUpdate.add([this](TabulonRow*) { chooseState(); });
    _textEndTime.apply({Helpers::TimeToHuman(std::max(1, ServerTime::Now() - row->getInt("end")))});
    _textRank.apply({Format::grouped(row->getInt("rank"))});
    showContest();
    TypeRowPtr tier = TypeSelect::Select("tiered_rewards", row->getInt("tier_id"));
    _tierImage->object().setActive(tier != nullptr);
    if (tier) {
        _payoutDisplay->show(Boards::prizeOf(*tier));
        Helpers::SetContent(_tierImage.get(), tier->getRaw("sprite"));
    }
    chooseState();
}

void ChickletTourneyReward::showContest() {
    TypeRowPtr played = leagueOf(*_row, "league"), next = leagueOf(*_row, "next_league");
    if (TypeRowPtr named = played ? played : TypeSelect::Select("tournaments", _row->getInt("tournament_type")))
        _contestName->setText(named->getString("name"));
    if (next && next != played) _textPromotion.apply({next->getString("name")});
}

void ChickletTourneyReward::chooseState() {
    if (_row->getInt("tier_id") == 0)
        toState<StateNoReward>();
    else if (waitsToBeClaimed(*_row))
        toState<StateClaim>();
    else
        toState<StateClaimed>();
}

void ChickletTourneyReward::tapClaim() {
    if (!state<StateClaim>()) return;
    toState<StateLoading>();
    auto replied = [self = Ref<ChickletTourneyReward>(this)](const ServerRequest& reply) {
        if (self) self->chooseState();
        handOverPrizes(reply);
    };
    Server::DailyTournamentPayTier(_row->getInt("tournament_id"), _row->getInt("tier_id"), replied, withConversions());
}

void ChickletTourneyReward::tapView() {
    ModalTournamentResults::Make([id = _row->getInt("tournament_id")](auto& results) { results.initialize(id); });
}

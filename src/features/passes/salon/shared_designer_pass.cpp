#include "features/passes/salon/shared_designer_pass.hpp"

#include "common/format/dates.hpp"
#include "common/format/durations.hpp"
#include "common/game/session.hpp"
#include "common/localization/text_localized.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/constants_passes.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "features/liveops/rollcalls/roll_call_location.hpp"
#include "features/passes/salon/designer_pass_items.hpp"
#include "features/passes/salon/modal_shop_designer_pass.hpp"
#include "features/passes/salon/salon_season.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/tabs/shared_tab.hpp"
#include "net/commands/live/operations.hpp"
#include "net/pipeline/server_time.hpp"

using SalonTrack = SharedDesignerPassProgressManager;

const ClassInfo SalonTrack::info(
    "SharedDesignerPassProgressManager", &MonoStateMachine::info, makes<SalonTrack>(),
    {field("_grid", &SalonTrack::_grid), field("_gridBackground", &SalonTrack::_gridBackground),
     field("_loopingPrize", &SalonTrack::_loopingPrize), field("_loopingPrizeParent", &SalonTrack::_loopingPrizeParent),
     field("_claimBlocker", &SalonTrack::_claimBlocker), field("_eventTimerText", &SalonTrack::_eventTimerText),
     field("_milestoneTemplate", &SalonTrack::_milestoneTemplate),
     field("_backgroundTemplateTile", &SalonTrack::_backgroundTemplateTile),
     field("_backgroundPatternTile", &SalonTrack::_backgroundPatternTile),
     field("_premiumPurchaseController", &SalonTrack::_premiumPurchaseController)},
    {method("tapPremiumOffer", &SalonTrack::tapPremiumOffer)});

namespace {
int32_t getTotalPassed(const RewardMilestones& track) {
    auto reached = [points = track.getItemCount()](const Milestone* step) { return step->target() <= points; };
    return static_cast<int32_t>(std::ranges::count_if(track.milestones(), reached));
}
}  // namespace

// The season

bool SalonTrack::TryRolloverSeasonPass(Action callback) {
    if (ServerTime::Now() < SalonSeason::passEnd()) {
        callback();
        return false;
    }
    Server::EventSeasonsPassRollover([callback = std::move(callback)](const ServerRequest&) { callback(); });
    return true;
}

void SalonTrack::cacheCollectedDesignerPoints() {
    bool exists =
        TypeSelect::Select("reward_milestones", Constants::DesignerPass::EventSeasonPaidMilestoneId) != nullptr;
    *Collected = exists ? SalonSeason::paidTrack()->getItemCount() : 0;
    *CollectedInPass = exists ? SalonSeason::currentPass() : 0;
}

void SalonTrack::initialize(const Text& eventAcronym) {
    ModalShopDesignerPass::setEventAcronym(eventAcronym);
    _claimBlocker->setActive(false);
    _loopingPrize->onClaimBegin.add(this, [this] { claimStarted(SalonSeason::paidTrack()->finalTarget()); });
    _loopingPrize->onClaimEnd.add(this, &SalonTrack::claimFinished);
    SalonSeason::row()->onUpdate.add(this, [this](TabulonRow*) { updatePremiumState(); });
    loadSeason();
}

void SalonTrack::loadSeason() {
    toState<StateLoading>();
    TryRolloverSeasonPass(whileAlive(this, [this] { buildList(); }));
}

// Any reply may bring the next pass, not only the one that was asked for it.
void SalonTrack::updateTimer() {
    if (ServerTime::Now() >= SalonSeason::passEnd() || SalonSeason::currentPass() != _shownPass) return loadSeason();
    showTimeLeft();
}

void SalonTrack::showTimeLeft() {
    auto left = static_cast<double>(SalonSeason::passEnd() - ServerTime::Now());
    if (left > 0) _eventTimerText->setText(StringLocalized("pass_season_ends", {Helpers::TimeToHuman(left)}).value());
}

// The list

void SalonTrack::buildList() {
    toState<StateReady>();
    _shownPass = SalonSeason::currentPass();
    _shownPoints = SalonSeason::paidTrack()->getItemCount();
    showTimeLeft();
    _eventTicker.dispose();
    _eventTicker = TickingTimer(this, 1, [this] { updateTimer(); });
    updatePremiumState();

    for (Object* kept : {&_loopingPrize->object(), &_gridBackground->object()})
        kept->setParent(_loopingPrizeParent.get());
    _grid->clear();
    _listChicklets.clear();
    buildBackground();
    RewardMilestonesPtr paid = SalonSeason::paidTrack();
    _grid->setChickletPrefabDefault(_milestoneTemplate);
    for (size_t index = 0; index + 1 < paid->milestones().size(); ++index) {
        auto* step = _grid->addDefaultChicklet<ChickletDesignerPassMilestoneTarget>();
        step->init(index, whileAlive(this, [this](int32_t target) { claimStarted(target); }),
                   whileAlive(this, [this] { claimFinished(); }));
        _listChicklets.emplace_back(step);
    }
    _grid->addChickletObject<ChickletDesignerPassMilestoneLooping>(_loopingPrize->object());
    _loopingPrize->setMilestone(paid->getLastMilestone(), SalonSeason::freeTrack(), paid, SalonSeason::row());
    _milestonesSet = true;
}

void SalonTrack::buildBackground() {
    _grid->addChickletObject<MonoTray2>(_gridBackground->object());
    _gridBackground->object().setAnchoredPosition({});
    _gridBackground->clear();
    _gridBackground->setChickletPrefabDefault(_backgroundTemplateTile);
    for (int32_t passed = getTotalPassed(*SalonSeason::paidTrack()); passed > 0; --passed)
        _gridBackground->addDefaultChicklet();
    _gridBackground->setChickletPrefabDefault(_backgroundPatternTile);
    _gridBackground->addDefaultChicklet();
}

void SalonTrack::scrollToChicklet() {
    if (!_milestonesSet) return;
    if (SalonSeason::paidTrack()->getItemCount() != _shownPoints) buildList();  // gifts have brought some meanwhile
    nextFrame([this] {
        if (int32_t passed = getTotalPassed(*SalonSeason::paidTrack()); passed > 0) _grid->scrollToChicklet(passed - 1);
    });
}

void SalonTrack::claimStarted(int32_t target) {
    _claimBlocker->setActive(true);
    for (auto& step : _listChicklets) step->setLoadingState(target);
}

// A claim that has failed has changed no row, so the steps that wait for it must be told.
void SalonTrack::claimFinished() {
    for (auto& step : _listChicklets) {
        step->determineState();
        step->updateLoopingMilestoneCount();
    }
    _claimBlocker->setActive(false);
}

// The offer

void SalonTrack::updatePremiumState() {
    if (SalonSeason::paidTrack()->reqML()->canAfford())
        _premiumPurchaseController->toState<StatePremiumActive>();
    else
        _premiumPurchaseController->toState<StatePremiumInactive>();
}

void SalonTrack::tapPremiumOffer() {
    using namespace Constants::DesignerPass;
    bool bundle = TypeSelect::Select("shop_items", SeasonsPassBundle)->getZML("req_ml")->canAfford();
    ModalShopItem1::Make({}, bundle ? ShopPrefabKeyBundle : ShopPrefabKeySingle);
}

// The panel

const ClassInfo SharedDesignerPass::info("SharedDesignerPass", &MonoStateMachine::info, makes<SharedDesignerPass>(),
                                         {field("_tabs", &SharedDesignerPass::_tabs),
                                          field("_startingTabIndex", &SharedDesignerPass::_startingTabIndex),
                                          field("_progressManager", &SharedDesignerPass::_progressManager)},
                                         {method("toTabSeason", &SharedDesignerPass::toTabSeason),
                                          method("toTabLeaderboards", &SharedDesignerPass::toTabLeaderboards)});

bool SharedDesignerPass::launched() {
    return Helpers::UnixSystemTime() >= Helpers::settingInt(Constants::Settings::DesignerPassLaunch) ||
           Game::Me()->personal()->getInt(Constants::DesignerPass::ForceDesignerPass) > 0;
}

void SharedDesignerPass::initialize(const Text& eventAcronym) {
    _toBuild = eventAcronym;
}

void SharedDesignerPass::tryRollcall() {
    RollCallLocation::Make(Constants::DesignerPass::RollCallLocationPurchases)->fire();
}

void SharedDesignerPass::toTabSeason() {
    if (!state<StateSeason>()) toState<StateSeason>();
    _progressManager->scrollToChicklet();
}

void SharedDesignerPass::toTabLeaderboards() {
    if (!state<StateTopPlayers>()) toState<StateTopPlayers>();
}

void SharedDesignerPass::onEnabled() {
    MonoStateMachine::onEnabled();
    if (std::optional<Text> acronym = std::exchange(_toBuild, {})) {
        _progressManager->initialize(*acronym);
        SharedTabController::Make(_tabs, *_tabs.at(static_cast<size_t>(_startingTabIndex)));
    }
    OnEnabled();
    _progressManager->scrollToChicklet();
}

void SharedDesignerPass::onDisabled() {
    OnDisabled();
}

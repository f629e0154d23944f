#include "lobby/postgame/steps/progress_steps.hpp"

#include "base/value/convert.hpp"
#include "bingo/room/bingo_room_settings.hpp"
#include "common/base/conversions.hpp"
#include "common/format/dates.hpp"
#include "common/game/session.hpp"
#include "common/localization/string_localized.hpp"
#include "common/settings/constants.hpp"
#include "data/live/row_set.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/info/modal_currency_info.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/passes/events/reward_milestones_operation.hpp"
#include "features/passes/panels/shared_progress_manager3.hpp"
#include "features/passes/panels/shared_progress_manager_v2.hpp"
#include "features/passes/salon/salon_season.hpp"
#include "features/passes/salon/shared_designer_pass.hpp"
#include "features/progression/restoring/book_payout.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "lobby/postgame/queue/modal_post_game_step.hpp"
#include "services/alerts/alert.hpp"

// An event

namespace {
bool rewardWaits(const RewardMilestonesLiveOperation* event) {
    return event && event->alert() && event->alert()->count() > 0;  // on any of its tracks
}

PostGameNews findsNews(const RewardMilestonesLiveOperation* event, const Text& picture, int32_t finds) {
    Text waiting = rewardWaits(event) ? StringLocalized("postgame_reward_waits").value() : Text();
    return {picture, finds, StringLocalized("currency_event_items", {finds}).value(), waiting};
}

// Without these finds, too. Nothing leads on from there, so nobody is told of them.
bool hadFoundAll(const RewardMilestonesLiveOperation& event, int32_t finds) {
    if (!event.AllFound()) return false;
    constexpr int32_t last = INT32_MAX;
    RewardMilestonesPtr track = event.isTieredPremiumMilestone() ? EventTiers(event.getPremiumMilestoneId()).free(last)
                                                                 : event.rewardMilestones();
    return track->reachedAllMilestones(track->getItemCount() - finds);
}
}  // namespace

bool PostGameStepPremiumMilestone::isAvailable() {
    const RewardMilestonesLiveOperation* op = Helpers::FindRewardMilestonesLiveOps();
    if (!op || !(checkRegularMilestoneProgressMade(*op) || checkTieredMilestoneProgressMade(*op))) return false;
    const Advance whole = advances().back();
    if (hadFoundAll(*op, whole.now - whole.before)) return false;
    _notedBefore = {*SharedProgressManager3::pieces, *SharedProgressManagerV2::Collected};
    for (const Advance& advance : advances())
        if (int32_t finds = advance.now - advance.before; _news.empty() && finds > 0)
            _news = {findsNews(op, advance.track->sprite(), finds)};
    return true;
}

bool PostGameStepPremiumMilestone::checkRegularMilestoneProgressMade(const RewardMilestonesLiveOperation& op) {
    return !op.isTieredPremiumMilestone() && op.getPremiumItemCount() != *SharedProgressManager3::pieces;
}

bool PostGameStepPremiumMilestone::checkTieredMilestoneProgressMade(const RewardMilestonesLiveOperation& op) {
    if (!op.isTieredPremiumMilestone()) return false;
    TypeRowPtr tiers = TypeSelect::Select("premium_milestone", op.getPremiumMilestoneId());
    List tracks = tiers ? tiers->getJsonList(op.MilestoneFreeKey).value_or(List()) : List();
    const auto& shown = *SharedProgressManagerV2::Collected;
    for (size_t tier = 0; tier < std::min(tracks.size(), shown.size()); ++tier) {
        RewardMilestonesPtr track = RewardMilestones::GetRewardMilestones(Helpers::ToInt32(tracks[tier]));
        if (track && static_cast<int32_t>(track->currentProgress()) > shown[tier]) return true;
    }
    return false;
}

std::vector<PostGameStepPremiumMilestone::Advance> PostGameStepPremiumMilestone::advances() {
    const RewardMilestonesLiveOperation* op = Helpers::FindRewardMilestonesLiveOps();
    if (!op) return {};
    if (!op->isTieredPremiumMilestone())
        return {{op->rewardMilestones(), *SharedProgressManager3::pieces, op->getPremiumItemCount()}};
    std::vector<Advance> all;
    EventTiers tiers(op->getPremiumMilestoneId());
    for (int32_t tier = 0; tier < std::min(tiers.count(), 3); ++tier) {
        RewardMilestonesPtr track = tiers.free(tier);
        int32_t before = (*SharedProgressManagerV2::Collected)[static_cast<size_t>(tier)];
        all.push_back({track, before, track->getItemCount()});
    }
    return all;
}

bool PostGameStepPremiumMilestone::isMoment() {
    return std::ranges::any_of(advances(), [](const Advance& advance) {
        return std::ranges::any_of(advance.track->milestones(), [&](const Milestone* reward) {
            return advance.before < reward->target() && reward->target() <= advance.now;
        });
    });
}

std::vector<PostGameNews> PostGameStepPremiumMilestone::news() {
    return _news;
}

void PostGameStepPremiumMilestone::run(Action callback) {
    std::tie(*SharedProgressManager3::pieces, *SharedProgressManagerV2::Collected) = _notedBefore;
    open(Convert::text(room()->prefabData()["modal_post_game"]), callback,
         [callback](MonoModal& track) { track.onClose.add(callback); });
}

// The next round may follow at once, and must not show this one's items as its own.
void PostGameStepPremiumMilestone::noteCollected() {
    if (const RewardMilestonesLiveOperation* op = Helpers::FindRewardMilestonesLiveOps()) {
        if (op->isTieredPremiumMilestone())
            SharedProgressManagerV2::NoteCollected(EventTiers(op->getPremiumMilestoneId()));
        else
            *SharedProgressManager3::pieces = op->getPremiumItemCount();
    }
}

void PostGameStepPremiumMilestone::skipStep(Action completeCallback) {
    noteCollected();
    PostGameStep::skipStep(std::move(completeCallback));
}

namespace {
// The one in which the round has begun, also when the next runs already.
const RewardMilestonesLiveOperation* eventOfFinds() {
    const RewardMilestonesLiveOperation* newest = nullptr;
    for (LiveOperation* each : LiveOps::FindItemsByCategory("event", LiveOps::Which::All))
        if (auto* event = dynamic_cast<RewardMilestonesLiveOperation*>(each);
            event && event->started() && !event->findsAreOfAnother())
            newest = event;
    return newest;
}
}  // namespace

int32_t PostGameStepEventFinds::finds() const {
    return BookPayout::tokensOf(_bingoGameEndResult["payout"], Constants::Currencies::EventItemId);
}

bool PostGameStepEventFinds::isAvailable() {
    const RewardMilestonesLiveOperation* event = eventOfFinds();
    if (event) _picture = event->getMilestoneCollectionSprite();
    return event && finds() > 0 && !hadFoundAll(*event, finds());
}

std::vector<PostGameNews> PostGameStepEventFinds::news() {
    return {findsNews(eventOfFinds(), _picture, finds())};
}

void PostGameStepEventFinds::run(Action callback) {
    if (rewardWaits(eventOfFinds()))
        return open<ModalMessage>("modal_message", callback, [callback](ModalMessage& message) {
            message.initialize(StringLocalized("postgame_reward_place"));
            message.onClose.add(callback);
        });
    open<ModalCurrencyInfo>("modal_currency_info", callback, [this, callback](ModalCurrencyInfo& info) {
        info.initialize({.rowId = Constants::Currencies::EventItemId, .amount = finds(), .picture = _picture});
        info.onClose.add(callback);
    });
}

// The Salon Pass

bool PostGameStepDesignerPoints::isAvailable() {
    constexpr int32_t season = 1;
    TabulonRowSet* seasons = Game::Me()->getRowSet("event_seasons");
    return seasons && Helpers::UnixSystemTime() < seasons->getOrCreate(season)->getLong("end_time");
}

std::vector<PostGameNews> PostGameStepDesignerPoints::news() {
    using Pass = SharedDesignerPassProgressManager;
    int32_t before = SalonSeason::currentPass() == *Pass::CollectedInPass ? *Pass::Collected : 0;
    int32_t points = SalonSeason::paidTrack()->getItemCount() - before;
    return {{"ui/salon-point", points, StringLocalized("currency_salon_points", {points}).value()}};
}

void PostGameStepDesignerPoints::run(Action callback) {
    open<ModalPostGameStep>("modal_postgame_designer_pass", callback,
                            [callback](ModalPostGameStep& pass) { pass.initCallBack(callback); });
}

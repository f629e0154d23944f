/*
 * Runs an event whose track counts the items that a player finds in bingo rounds, and answers
 * questions about its progress, tiers and rooms. init() needs the event's type row; from it
 * followTrack() ties the operation to the current player's track, and changePlayer() does this
 * again for the next one. prepare() has the server clear the finds through reset(), either at once
 * or when the round being played is over.
 */
#include "features/passes/events/reward_milestones_operation.hpp"

#include "bingo/room/bingo_room_settings.hpp"
#include "common/base/conversions.hpp"
#include "common/remote/remote_image_loader.hpp"
#include "common/rules/bingo_round.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/builders/bingo_hall_invoker.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/screens/context.hpp"
#include "net/commands/live/operations.hpp"
#include "services/alerts/alert_manager.hpp"

namespace {
constexpr int32_t eventItems = 25;
}

const ClassInfo RewardMilestonesLiveOperation::info("RewardMilestonesLiveOperation", &LiveOperationBingoRoom::info,
                                                    makes<RewardMilestonesLiveOperation>());

void RewardMilestonesLiveOperation::init(ScheduledItem& item, Registry& registry) {
    LiveOperationBingoRoom::init(item, registry);
    _liveOpTypeRow = typeRow("lo_reward_milestones");
    // Without the row the track stays null, which prepare() and hasUpdate() check for.
    if (!_liveOpTypeRow) return;
    const TypeRow& row = *_liveOpTypeRow;

    followTrack();
    // Read before the next two calls: setupDisplayContent() puts the art into the display content,
    // and preload() fetches it.
    _collectableArt = row.getString("item_art");
    setupDisplayContent();
    preload();
    // A currency in the display content goes before one in the event's data. With neither,
    // _currencyId keeps the value it was declared with.
    const Map& withCurrency = _displayContent.has("currency_id") ? _displayContent : data();
    if (withCurrency.has("currency_id")) _currencyId = Helpers::ToInt32(withCurrency["currency_id"]);
    _loginId = Helpers::ToInt32(data()["loginId"]);
    if (row.hasColumn("bingo_rooms")) createBingoRoomSettings(row.getString("bingo_rooms"));
}

// Gathers what hangs on the current player, so it has to run again when he changes. The new
// connection takes the place of the one to the former player's row.
void RewardMilestonesLiveOperation::followTrack() {
    _rewardMilestone = RewardMilestones::GetRewardMilestones(_liveOpTypeRow->getInt("reward_milestone"));
    _targets = _rewardMilestone->getMilestonesTypeRow();
    _followingRow = rewardMilestoneRow()->onUpdate.add(this, &RewardMilestonesLiveOperation::onUpdate);
    if (_liveOpTypeRow->hasColumn("req_ml")) _reqML = _liveOpTypeRow->getZML("req_ml");
}

void RewardMilestonesLiveOperation::changePlayer() {
    LiveOperationBingoRoom::changePlayer();
    // Stopped before the track is replaced, or a reset put off for the former player would go out
    // for the new one.
    _endOfRound.dispose();
    if (_liveOpTypeRow) followTrack();
}

void RewardMilestonesLiveOperation::setupDisplayContent() {
    LiveOperationBingoRoom::setupDisplayContent();
    _displayContent.set("item_art", _collectableArt);
}

void RewardMilestonesLiveOperation::prepare() {
    if (!_rewardMilestone) return LiveOperationBingoRoom::prepare();
    if (_endOfRound.ticking()) return;
    auto* round = dynamic_cast<Component*>(Context::Get<IBingoRound>());
    // The reset can go out at once unless a round is on, this event is active and the finds still
    // belong to another event.
    if (!round || !active() || !findsAreOfAnother()) return reset();
    // Each tick looks whether the round's component has gone, which empties the Ref; then the
    // reset follows. While the timer runs, further calls of prepare() return early, so only one
    // reset is waiting.
    _endOfRound = TickingTimer(this, 1, [this, round = Ref(round)] {
        if (round) return;
        _endOfRound.dispose();
        reset();
    });
}

// Those of the event before, until this one is reset. A round that is on still adds to them.
bool RewardMilestonesLiveOperation::findsAreOfAnother() const {
    TabulonRowPtr finds = Game::Me()->getRowSet("currencies")->get(eventItems);
    int32_t event = finds ? finds->getInt("event") : 0;
    // No row, or an event of 0, means that the finds belong to no event, so there is nothing to
    // wait for.
    return event != 0 && event != _liveOpTypeRow->id();
}

void RewardMilestonesLiveOperation::reset() {
    constexpr bool isEvent = false;
    resetWith([&](Reply reply) {
        Server::LiveOpsResetMilestone(_rewardMilestone->id(), startTime(), id(), isEvent, std::move(reply));
    });
}

void RewardMilestonesLiveOperation::createAlert() {
    bool tiered = isTieredPremiumMilestone();
    int32_t counted = tiered ? getPremiumMilestoneId() : _rewardMilestone->id();
    // The suffix keeps the two kinds of id apart: premium milestone 7 gives "7_prestige" and track
    // 7 gives "7_milestones", so equal numbers do not share an alert.
    _alert = AlertManager::GetOrCreateAlert(
        std::to_string(counted) + (tiered ? "_prestige" : "_milestones"),
        tiered ? Constants::Alerts::AlertPrestige : Constants::Alerts::AlertMilestones, List{counted});
}

// Its track and its tiers

// The server says so with each payment.
bool RewardMilestonesLiveOperation::AllFound() {
    TabulonRowPtr finds = Game::Me()->getRowSet("currencies")->get(eventItems);
    return finds && finds->getBool("all_found");
}

bool RewardMilestonesLiveOperation::hasUpdate() const {
    if (!_rewardMilestone) return false;
    int32_t collected = getPremiumItemCount(), claimed = lastClaimedTarget();
    const auto& milestones = _rewardMilestone->milestones();
    // One milestone that can be claimed is enough, judged by the items collected and the last
    // target claimed.
    return std::any_of(milestones.begin(), milestones.end(), [=](const Milestone* milestone) {
        return milestone->isClaimable(claimed, static_cast<float>(collected));
    });
}

int32_t RewardMilestonesLiveOperation::lastReachedTier(int32_t amount) const {
    constexpr int32_t perTier = 5;
    // Counts the targets that the amount has reached, in whatever order they are listed. With 4
    // reached the answer is tier 1, with 5 it is tier 2, and with 12 it is tier 3.
    auto reached =
        std::count_if(_targets.begin(), _targets.end(), [=](auto& row) { return row->getInt("target") <= amount; });
    return 1 + static_cast<int32_t>(reached) / perTier;
}

int32_t RewardMilestonesLiveOperation::getPremiumMilestoneId() const {
    return Helpers::ToInt32(data()[PremiumMilestoneDataKey]);
}

int32_t RewardMilestonesLiveOperation::getCurrentTierAmount() const {
    TypeRowPtr tiers = TypeSelect::Select("premium_milestone", getPremiumMilestoneId());
    List tracks = tiers ? tiers->getJsonList(MilestoneFreeKey).value_or(List()) : List();
    // A missing row ends here as well, since it gives an empty list; below this line tiers is not
    // null and there is at least one track.
    if (tracks.empty()) throw GameError("the event " + std::to_string(id()) + " has no tiers");
    int32_t completed = (*Game::Me())["premium_milestone"]->getOrCreate(tiers->id())->getInt(MilestoneTierColumn);
    // The number of completed tiers is also the index of the one being played. Of 3 tracks, 1
    // completed gives index 1, while 3 completed would run past the end and is held at 2, the
    // last.
    size_t tier = std::min(static_cast<size_t>(completed), tracks.size() - 1);
    return RewardMilestones::GetRewardMilestones(Helpers::ToInt32(tracks[tier]))->getItemCount();
}

// Its item

void RewardMilestonesLiveOperation::preload() {
    RemoteImageLoader::Preload(_collectableArt);
}

const BingoRoomSettings* RewardMilestonesLiveOperation::room(int32_t id) const {
    for (const auto& settings : bingoRoomSettings())
        if (settings->id() == id) return settings.get();
    return nullptr;
}

// Rooms that are not part of the event get an empty text.
Text RewardMilestonesLiveOperation::getBingoRoomIcon(int32_t bingoRoomId) const {
    return room(bingoRoomId) ? _collectableArt : Text();
}

Text RewardMilestonesLiveOperation::getBingoRoomMaxItems(int32_t bingoRoomId) const {
    const BingoRoomSettings* settings = room(bingoRoomId);
    // Each step passes a null on, so a room, rules or rates that are missing lead to an empty
    // text.
    TypeRowPtr rules = settings ? settings->bingoRoomRules() : nullptr;
    TypeRowPtr rates = rules ? rules->getRelationalTypeRow("drop_rates", "card_item_drop_rates") : nullptr;
    return rates ? Convert::text(rates->getJson("milestone_items")[1]) : Text();
}

// In a round

RewardMilestonesLiveOperation* Helpers::FindRewardMilestonesLiveOps() {
    auto* round = Context::Get<IBingoRound>();
    // Null outside a round, and also when the round's event is of another kind or there is none.
    return round ? dynamic_cast<RewardMilestonesLiveOperation*>(round->liveOp()) : nullptr;
}

void Helpers::setInactiveNotif() {
    RewardMilestonesLiveOperation* event = FindRewardMilestonesLiveOps();
    auto* hall = event ? Context::Get<BingoHallInvoker>() : nullptr;
    MonoModal* room = hall ? hall->roomModal() : nullptr;
    if (!room || !room->data()) return;
    const Map& data = *room->data();
    // The request needs all three values, so a room that lacks one sends nothing. They come from
    // the room's data, but the end time is the event's.
    if (!data.has("notif_id") || !data.has("notif_interval") || !data.has("notif_req")) return;
    Server::LiveOpsUpdateInactiveNotif(Convert::text(data["notif_id"]), Convert::text(data["notif_interval"]),
                                       Convert::text(data["notif_req"]), std::to_string(event->endTime()));
}

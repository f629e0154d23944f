#include <cmath>

#include "base/text/strings.hpp"
#include "common/base/conversions.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/constants_passes.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/types/type_select.hpp"
#include "features/passes/track/reward_milestones.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/liveops/calendar.hpp"
#include "server/commands/missions/deeds.hpp"
#include "server/commands/passes/unclaimed.hpp"
#include "server/commands/round/winnings.hpp"
#include "server/commands/settling.hpp"
#include "server/commands/store/goods.hpp"

// Tracks of rewards, and the events that begin them anew.
namespace {
using namespace Constants::PremiumMilestone;

std::vector<int32_t> tracksOf(const TypeRow& tiers, std::string_view column) {
    return Helpers::ConvertToIntList(tiers.getJsonList(column).value_or(List()));
}

// Adds what each point above one and up to another pays, and gives the highest; 0 when there is none.
int32_t gatherDue(const RewardMilestones& track, int32_t above, int32_t target, TabulonML& due) {
    int32_t highest = 0;
    for (const Milestone* milestone : track.milestones()) {
        bool capped = milestone->loops() && milestone->targetMax() >= 1;
        int32_t last = capped ? std::min(target, milestone->targetMax()) : target;
        for (auto point = milestone->getNextTarget(above); point && *point <= last;
             point = milestone->getNextTarget(*point)) {
            due.merge(milestone->payout());
            highest = std::max(highest, *point);
        }
    }
    return highest;
}

// The last free reward of the tier that is played opens the next.
void completeTier(CommandCall& call, const RewardMilestones& track) {
    if (track.lastClaim() < track.finalTarget()) return;
    for (TypeRow& tiers : TypeSelect::Select("premium_milestone")) {
        TabulonRowPtr mine = call.me()["premium_milestone"]->getOrCreate(tiers.id());
        std::vector<int32_t> free = tracksOf(tiers, "milestones_free");
        auto tier = static_cast<size_t>(mine->getInt(TiersCompleted));
        if (tier < free.size() && free[tier] == track.id()) mine->set(TiersCompleted, tier + 1);
    }
}

// A chapter's track bears its recipe's id.
void countBookmarks(CommandCall& call, const RewardMilestones& track, int32_t claimedUpTo) {
    TypeRowPtr recipe = TypeSelect::Select("crafting_recipes", track.id());
    if (recipe && recipe->getString("kind") == "chapter")
        countDeed(call, "reach_bookmarks", std::ssize(track.getMilestonesInRange(track.lastClaim(), claimedUpTo)));
}

// False when there is nothing.
bool claimTrack(CommandCall& call, const RewardMilestones& track, int32_t target, TabulonML& due) {
    int32_t point = gatherDue(track, track.lastClaim(), target, due);
    if (point == 0) return false;
    countBookmarks(call, track, point);
    const Milestone* step = track.getMilestoneByTarget(point);
    track.rewardMilestoneRow()->set("last_claim", point);
    track.rewardMilestoneRow()->set("last_step", step && !step->loops() ? step->type()->id() : 0);
    completeTier(call, track);
    return true;
}

// The makers may move the targets of a track that he is on. What he has claimed last stays claimed where it is now:
// nothing pays twice, and nothing that is nearer than before is passed over.
const Settling followMovedTargets("claimed_steps", [](CommandCall& call, Elapsed) {
    for (TabulonRow& mine : call.me()["reward_milestones"])
        if (TypeRowPtr step = TypeSelect::Select("reward_milestone_targets", mine.getInt("last_step"));
            step && mine.getInt("last_claim") > 0)
            mine.set("last_claim", step->getInt("target"));
});

void claimRewards(CommandCall& call) {
    constexpr size_t mostTracks = 8;
    std::vector<std::string_view> ids = Strings::split(call.text("rewardMilestoneType"), ",");
    std::optional<int32_t> target = Convert::integer32(call.parameters["claimTarget"]);
    call.need(target && ids.size() <= mostTracks);

    TabulonMLPtr due = TabulonML::Make(List());
    bool claimed = false;
    for (std::string_view text : ids) {
        int32_t id = Convert::integer32(text).value_or(0);
        call.need(TypeSelect::Select("reward_milestones", id) != nullptr);
        RewardMilestones track(id);
        call.need(track.isAvailable(), RewardMilestones::RequirementUnmet);
        call.need(*target <= track.getItemCount(), RewardMilestones::NotReached);
        claimed |= claimTrack(call, track, *target, *due);
    }
    call.need(claimed, RewardMilestones::AllClaimed);
    call.reward(due->asArray());
    for (const char* sameAgain : {"paid", "paidout"}) call.reply.set(sameAgain, Value(call.reply["payout"]));
}

// The tracks of all events; only those of the last one are open. The free ones come first, since they open tiers.
std::vector<int32_t> eventTracks() {
    std::vector<int32_t> tracks;
    for (TypeRow& event : TypeSelect::Select("lo_reward_milestones"))
        tracks.push_back(event.getInt("reward_milestone"));
    for (const char* row : {"milestones_free", "milestones_paid"})
        for (TypeRow& tiers : TypeSelect::Select("premium_milestone"))
            for (int32_t track : tracksOf(tiers, row)) tracks.push_back(track);
    return tracks;
}

int64_t tokensIn(TabulonML& payout) {
    int64_t sum = 0;
    for (const TabulonMLPtr& token : payout.tokens())
        if (auto* cell = dynamic_cast<TabulonMLLeafCell*>(token.get());
            cell && cell->rowSet() == "currencies" &&
            cell->rowKey() == std::to_string(Constants::Currencies::BingoTokenId))
            sum += std::lround(cell->target());
    return sum;
}

// A collector's edition is for one event, which comes again only in ten weeks. It is worth at least its money: what its
// rows have paid less than that comes in tokens.
void endEditions(CommandCall& call, int32_t boughtForThisEvent) {
    for (TypeRow& tiers : TypeSelect::Select("premium_milestone")) {
        TabulonRowPtr mine = call.me()["premium_milestone"]->getOrCreate(tiers.id());
        TypeRowPtr edition = TypeSelect::Select("iaps", tiers.getInt("_edition"));
        if (!edition || !mine->getBool(CollectorEditionBought) || edition->id() == boughtForThisEvent) continue;
        mine->set(CollectorEditionBought, 0);
        TabulonMLPtr paid = TabulonML::Make(List());
        for (int32_t id : tracksOf(tiers, "milestones_paid"))
            if (RewardMilestones track(id); track.lastClaim() > 0) gatherDue(track, 0, track.lastClaim(), *paid);
        const int64_t missing = tokensIn(*edition->getZML("instead")) - tokensIn(*paid);
        if (missing > 0)
            Unclaimed::layBy(call, *Helpers::CreatePayoutZML("currencies", Constants::Currencies::BingoTokenId,
                                                             "+=", static_cast<int32_t>(missing)));
    }
}

// Once for each occurrence. What "reset_ml" does also closes the tracks of the event before.
void resetEvent(CommandCall& call) {
    CalendarEntry entry = CalendarEntry::needRunning(call);
    TypeRowPtr event = entry.typeRow("lo_reward_milestones");
    call.need(event && event->getInt("reward_milestone") == call.number("rewardMilestoneId"));
    if (entry.mine(call)->getBool("has_reset")) return;

    payEarlierFinds(call, entry.startTime());
    Unclaimed::layByRewardsOf(call, eventTracks());
    endEditions(call, entry.mine(call)->getInt("product"));
    if (TypeRowPtr tiers = TypeSelect::Select("premium_milestone", entry.data()["premium_milestone_id"])) {
        Unclaimed::closeTracks(call, tracksOf(*tiers, "milestones_free"), tracksOf(*tiers, "milestones_paid"));
        call.me()["premium_milestone"]->getOrCreate(tiers->id())->set(TiersCompleted, 0);
    } else {
        Unclaimed::closeTracks(call, {event->getInt("reward_milestone")}, {});
    }
    call.pay(event->getRaw("reset_ml"));
    Goods::reopenPass(call, *entry.mine(call));
    entry.mine(call)->set("has_reset", 1);
}

// On as many cards as in his last round, by the same light, or by the brightest that he may choose.
int32_t findsOfARound(CommandCall& call, bool brightest) {
    constexpr int32_t onACard = 6;
    TabulonRowPtr own = call.me().personal();
    TypeRowPtr last = TypeSelect::Select("bingo_rooms", own->getInt("last_bingo_room"));
    if (!last) return 0;
    int32_t cards = std::max(1, own->getInt("last_bingo_card_amount")), light = placeOf(last, cards).multiplier();
    if (brightest)
        for (const TypeRowPtr& room :
             TypeSelect::Select("bingo_rooms")->where("group_id", "=", last->getInt("group_id"))->rows())
            if (room->getZML("req_ml")->canAfford()) light = std::max(light, placeOf(room, cards).multiplier());
    return onACard * cards * light;
}

// Whether he has found all that this event pays for, or soon will: with two more rounds like his last, or a single one
// by the brightest light. From then on nothing is sold that makes more of his finds. A collector's last prize comes
// again and again.
const Hearing<Paid> noteTheLastFind([](CommandCall& call, const Paid&) {
    TabulonRowPtr finds = call.me()["currencies"]->get(Constants::Currencies::EventItemId);
    TypeRowPtr event = finds ? TypeSelect::Select("lo_reward_milestones", finds->getInt("event")) : nullptr;
    if (!event) return;
    int32_t last = event->getInt("reward_milestone");
    bool collects = false;
    for (TypeRow& tiers : TypeSelect::Select("premium_milestone")) {
        std::vector<int32_t> free = tracksOf(tiers, "milestones_free");
        if (free.front() != event->getInt("reward_milestone")) continue;
        last = free.back();
        collects = call.me()["premium_milestone"]->getOrCreate(tiers.id())->getBool(CollectorEditionBought);
    }
    int32_t left = RewardMilestones(last).finalTarget() - finds->getInt("amount");
    int32_t soon = std::max(2 * findsOfARound(call, false), findsOfARound(call, true));
    finds->set("all_found", !collects && left <= 0 ? 1 : 0);
    finds->set("soon_found", !collects && left <= soon ? 1 : 0);
});

const Command trackCommands[] = {
    {"RewardMilestonesClaim", claimRewards},
    {"LiveOpsResetMilestone", resetEvent},
};
}  // namespace

void Unclaimed::layByRewardsOf(CommandCall& call, const std::vector<int32_t>& tracks) {
    TabulonMLPtr due = TabulonML::Make(List());
    for (int32_t id : tracks) {  // one that was closed meanwhile still owes what he has earned
        RewardMilestones track(id);
        if (TypeSelect::Select("reward_milestones", id)->getZML("req_ml")->canAfford())
            claimTrack(call, track, track.getItemCount(), *due);
    }
    layBy(call, *due);
}

void Unclaimed::closeTracks(CommandCall& call, const std::vector<int32_t>& free, const std::vector<int32_t>& paid) {
    for (const std::vector<int32_t>& tracks : {free, paid}) layByRewardsOf(call, tracks);
    for (const std::vector<int32_t>& tracks : {free, paid})
        for (int32_t track : tracks) call.me()["reward_milestones"]->getOrCreate(track)->set("last_claim", 0);
}

bool Unclaimed::usesUpPass(int32_t paidTrack) {
    RewardMilestones track(paidTrack);
    if (!track.reqML()->canAfford()) return false;
    TabulonRow& mine = *track.rewardMilestoneRow();
    int64_t brought = mine.getLong("steps_before") + std::ssize(track.getMilestonesInRange(0, track.getItemCount()));
    bool isUsedUp = 2 * brought >= std::ssize(track.milestones());
    mine.set("steps_before", isUsedUp ? 0 : brought);
    return isUsedUp;
}

/*
 * Checks reward tracks, where a progress is measured against a series of targets that can be
 * claimed one after another. track() writes a track with its targets as type rows and returns the
 * shared object for it; reach() moves the progress by setting currency 1, and claimed() sets the
 * target claimed last. States, next targets, bars and texts all follow from these numbers. Later
 * tests send claims to the server, string several tracks together in an operation, and check the
 * pass renewal and the widgets.
 */
#include "engine/template/template.hpp"
#include "features/passes/enchanted/lantern_pass.hpp"
#include "features/passes/events/reward_milestones_operation.hpp"
#include "features/passes/track/tiers.hpp"
#include "features/passes/widgets/claim_animation.hpp"
#include "features/passes/widgets/track_displays.hpp"
#include "fx/bars/polishing_image_fill.hpp"
#include "services/alerts/alert_manager.hpp"
#include "tests/features/liveops/operations_test.hpp"

using testing::ElementsAre;

namespace {
class TrackTest : public OperationsTest {
protected:
    // A loop repeats its target at that distance up to max: 50, 25, 150 stands for 50, 75, 100,
    // 125 and 150. A loop of 0 means that the target comes once.
    struct Target {
        int32_t at, loop = 0, max = -1;
    };
    // It counts currency 1.
    RewardMilestones& track(std::vector<Target> targets, const Map& columns = {}) {
        Map all{{"active", 1}, {"req_ml", "[]"}, {"progress_ml", List{cell("currencies", 1, ">=", 0)}}};
        for (auto& [key, value] : columns) all.set(key, value);
        // Each call makes a new track with the next number, and claimed() speaks of the latest
        // one.
        row("reward_milestones", ++last, all);
        // Ids run downwards, so track 1 gets 199, 198 and so on in the order given. Targets
        // written in rising order thus have falling ids, and sorting by id cannot pass for sorting
        // by target. The step of a hundred keeps tracks apart.
        int32_t id = last * 100 + 99;
        for (auto [at, loop, max] : targets)
            row("reward_milestone_targets", id--,
                {{"reward_milestone", last}, {"target", at}, {"loop_target", loop}, {"target_max", max}});
        return *RewardMilestones::GetRewardMilestones(last);
    }
    static void reach(double progress) { set("currencies", 1, "amount", progress); }
    void claimed(int32_t target) { set("reward_milestones", last, "last_claim", target); }
    static std::vector<int32_t> targetsOf(const RewardMilestones::Milestones& milestones) {
        std::vector<int32_t> targets;
        // A loop gives its first target here, whichever of its turns is meant.
        for (const Milestone* milestone : milestones) targets.push_back(milestone->target());
        return targets;
    }

    int32_t last = 0;
};
}  // namespace

TEST_F(TrackTest, KnowsWhatIsReachedAndClaimed) {
    using enum RewardMilestoneState;
    // Written out of order, yet the milestones come as 10, 20, 30. At 25 with 10 claimed, only 20
    // is waiting.
    RewardMilestones& plain = track({{30}, {10}, {20}});
    reach(25);
    claimed(10);
    EXPECT_THAT(targetsOf(plain.claimableMilestones()), ElementsAre(20));
    std::vector<RewardMilestoneState> states;
    for (const Milestone* milestone : plain.milestones()) states.push_back(plain.milestoneState(*milestone));
    EXPECT_THAT(states, ElementsAre(Claimed, Claimable, Locked));
    // The two bases differ: the last claim of 10 leads on to 20, while from the progress of 25 the
    // target behind is 20.
    EXPECT_EQ(plain.getNextTarget(Milestone::BasedOn::LastClaimed), 20);
    EXPECT_EQ(plain.getPreviousTarget(Milestone::BasedOn::CurrentProgress), 20);
    EXPECT_EQ(plain.getNextTarget(30), std::nullopt);
    EXPECT_EQ(plain.getCurrentMileStoneIndex(), 1);
    EXPECT_EQ(plain.milestones()[0]->getCurrentLoopProgress(0), 1);
    // Each milestone counts from the one before it: 15 fills the first, leaves 5 of 10 for the
    // second and nothing for the third.
    for (auto [place, text] : {std::pair{0u, "10/10"}, {1u, "5/10"}, {2u, "0/10"}})
        EXPECT_EQ(plain.milestones()[place]->getProgressValueString(15), text);
    // Tiers count from 1, and a target that is just reached already leads to the next. Past the
    // third target the tier is 4.
    for (auto [amount, tier] : {std::pair{9, 1}, {10, 2}, {30, 4}}) EXPECT_EQ(plain.lastReachedTier(amount), tier);

    // Half an item is counted up to 4 for display but cut to 3 when targets are looked up.
    reach(3.5);
    EXPECT_EQ(plain.getItemCount(), 4);
    EXPECT_EQ(plain.basedOnValue(Milestone::BasedOn::CurrentProgress), 3);
    // This track has number 2, so the overrides name the first track and itself, and its
    // milestones are those of both in order.
    EXPECT_THAT(targetsOf(track({{5}}, {{"target_overrides", List{1, "2"}}}).milestones()), ElementsAre(5, 10, 20, 30));
}

TEST_F(TrackTest, ALoopComesRoundUpToItsCap) {
    RewardMilestones& looping = track({{10}, {11}, {50, 25, 150}, {80}});
    const Milestone& loop = *looping.getMilestoneByTarget(50);
    // From 50 on the count is (value - 50) / 25 + 1 without the remainder, and the next target is
    // 50 plus 25 for each count. So 74 still has one and leads to 75, and 75 has two and leads to
    // 100.
    for (auto [value, count, next] : {std::tuple{49, 0, 50}, {50, 1, 75}, {74, 1, 75}, {75, 2, 100}}) {
        EXPECT_EQ(loop.getClaimCountBeforeAndAt(value), count);
        EXPECT_EQ(loop.getNextTarget(value), next);
        EXPECT_EQ(RewardMilestones::GetLoopTarget(*loop.type(), value), next);
    }
    // The loop comes up at 50, 75 and 100, with 80 in its right place between the last two.
    EXPECT_THAT(targetsOf(looping.getMilestonesInRange(0, 100)), ElementsAre(10, 50, 50, 80, 50));
    EXPECT_THAT(targetsOf(looping.getMilestonesStartingFrom(70, 2)), ElementsAre(50, 80));
    EXPECT_EQ(looping.getPreviousTarget(110), 100);

    // The last claim was 125 and the next target is 150, so 10 of 25 are done, which is 0.4.
    reach(135);
    claimed(125);
    EXPECT_FLOAT_EQ(loop.getCurrentLoopProgress(0), 0.4f);
    // However far the progress goes, 150 is the last turn; once that is claimed, nothing is left.
    reach(500);
    EXPECT_TRUE(loop.isClaimable());
    claimed(150);
    EXPECT_TRUE(loop.hasMadeAllClaims() && !loop.isClaimable());
}

TEST_F(TrackTest, FillsItsBarEvenly) {
    using enum RewardMilestones::ProgressMode;
    RewardMilestones& bar = track({{10}, {20}, {40}});
    // Each of the three targets gets a third of the bar, whatever its distance. At 30, halfway
    // from 20 to 40, the relative mode gives 4/6 + 1/6, while the other stays at 4/6 until 40 is
    // reached.
    for (auto [progress, sixths, whole] : {std::tuple{0, 0.f, 0.f}, {5, 1, 0}, {20, 4, 4}, {30, 5, 4}, {40, 6, 6}}) {
        reach(progress);
        EXPECT_FLOAT_EQ(bar.fill(PercentMilestoneRelative), sixths / 6) << progress;
        EXPECT_FLOAT_EQ(bar.fill(PercentMilestone), whole / 6) << progress;
    }
}

TEST_F(TrackTest, TellsOfChangesUntilItIsDisposed) {
    // Lets go of the object that track() returned, so that own is the only listener set up here.
    track({{10}, {20}}).dispose();
    RewardMilestones own(last);
    own.onClaimBecomeAvailable.add([this](auto& rows) { tell("available:" + std::to_string(rows.size())); });
    own.onProgressUpdated.add(says("progress"));
    own.onLastClaimUpdated.add(says("claim"));
    reach(10);
    reach(20);
    // Each step names only what has newly become available, so the second one says 1 and not 2.
    EXPECT_EQ(take(), "available:1 progress available:1 progress ");
    claimed(20);
    // The same claim again changes nothing and must tell nothing. Going back to 0 makes both
    // targets available once more.
    claimed(20);
    claimed(0);
    EXPECT_EQ(take(), "progress claim available:2 progress claim ");
    own.dispose();
    reach(0);
    EXPECT_EQ(take(), "");
    // An object still stuck at 20 would count two here.
    EXPECT_EQ(RewardMilestones::GetRewardMilestones(last)->claimableCount(), 0u) << "the shared one goes on";
}

TEST_F(TrackTest, OnlySendsClaimsThatCanSucceed) {
    using enum RewardMilestones::ClaimResult;
    // Claims by number on the latest track, where the others below go through the object.
    auto byId = [this] { return RewardMilestones::RewardMilestonesClaim(last, 10, tells()); };
    EXPECT_EQ(track({{10}}, {{"progress_ml", "0"}}).claim(10, tells()), NotCounting);
    EXPECT_EQ(track({{10}}, {{"active", 0}}).claim(10, tells()), Inactive);
    EXPECT_EQ(track({{10}}, {{"req_ml", "0"}}).claim(10, tells()), RequirementUnmet);
    EXPECT_EQ(byId(), RequirementUnmet);
    RewardMilestones& open = track({{10}});
    // A claim by number has to look at the track's rules; the count afterwards shows that it
    // leaves none of them being watched.
    int watched = TabulonML::ActiveZMLs();
    EXPECT_EQ(byId(), NotReached);
    claimed(10);
    EXPECT_EQ(byId(), AllClaimed);
    EXPECT_EQ(TabulonML::ActiveZMLs(), watched);

    std::vector<int32_t> further{9};
    // The object's own claim() is sent even though 10 is claimed and the progress is 0; only the
    // claim by number told these two cases apart above.
    EXPECT_EQ(open.claim(10, tells(), true, &further), Sent);
    seconds(1);
    // One post in all, so none of the refused claims has reached the server. It names track 4,
    // being the fourth made here, together with the further one.
    ASSERT_EQ(posts.size(), 1u);
    EXPECT_EQ(posts[0]["rewardMilestoneType"], Value("4, 9"));
    EXPECT_EQ(posts[0]["item_conversions_auto"], Value("1"));
    EXPECT_EQ(take(), "RewardMilestonesClaim:1 ");
}

TEST_F(TrackTest, AnotherPlayerHasTracksOfHisOwn) {
    track({{10}});
    reach(10);
    // The track number stays the same, but the progress must now come from the new player's rows,
    // where currency 1 is still 0.
    Game::setMe(TabulonAuthorityServer::Singleton().get<User>("44"));
    EXPECT_EQ(RewardMilestones::GetRewardMilestones(last)->getItemCount(), 0);
}

TEST_F(TrackTest, AnEventPlaysItsTiersInTurnAndCountsWhatWaits) {
    // These become tracks 1, 2 and 3, the numbers used by the rows below: the first two are free,
    // the third is paid.
    track({{5}, {10}, {15}, {20}, {25}, {30}});
    track({{35}, {60}});
    track({{5}});
    row("premium_milestone", 1, {{"milestones_free", List{1, 2}}, {"milestones_paid", List{3}}});
    row("lo_reward_milestones", 1,
        {{"name", "Fair"}, {"description", ""}, {"reward_milestone", 1}, {"item_art", "petal"}});
    schedule(1, -5, 60, R"({"class_name": "RewardMilestonesLiveOperation", "premium_milestone_id": 1,
        "typeTables": {"lo_reward_milestones": 1}})");
    create();
    seconds(1);
    AlertManager::InitAlerts();
    auto& event = op<RewardMilestonesLiveOperation>(1);
    // The operation asks for its reset on starting, and the fixture's server marks it as done.
    EXPECT_EQ(commands(), "LiveOpsResetMilestone");
    EXPECT_FALSE(event.hasUpdate());
    event.onAlertUpdated.add([&] { tell(std::to_string(event.alert()->count())); });

    reach(40);
    set("premium_milestone", 1, "collector_edition_bought", 1);
    set("premium_milestone", 1, "tiers_completed", 2);
    // At 40 all six of track 1 are waiting, and 35 of track 2, which makes seven. The single
    // target of the paid track brings it to eight.
    EXPECT_EQ(take(), "6 7 8 ");
    EXPECT_EQ(event.alert(), AlertManager::GetAlert("1_prestige"));
    EXPECT_TRUE(event.hasUpdate());
    EXPECT_EQ(event.lastReachedTier(27), 2);
    EXPECT_EQ(event.getCurrentTierAmount(), 40) << "past the last tier";

    int32_t tier = 0;
    // Track 1 ends at 30 and is behind him, while track 2 still has 60 ahead. So the second is the
    // current one, and tier is moved to its place in the list.
    EXPECT_EQ(Helpers::getCurrentRewardMilestone({1, 2}, tier)->id(), 2);
    EXPECT_EQ(tier, 1);
    // All tiers are complete only at the last target of the last track, 60 itself included.
    EXPECT_TRUE(Helpers::completeAllMilestoneTiers({1, 2}, 60));
    EXPECT_FALSE(Helpers::completeAllMilestoneTiers({1, 2}, 59));
}

TEST_F(TrackTest, TheLanternPassIsRenewedInItsLastDays) {
    constexpr int32_t day = 86400;
    // Without any pass row he can renew as well.
    EXPECT_TRUE(Helpers::IsEnchantedPassReadyToRenew());
    TabulonRowPtr pass = Game::Me()->getRowSet("login_reward_groups_2")->getOrCreate(1);
    // With five days left it is too early; with three left or one day after the end he can renew.
    for (auto [days, ready] : {std::pair{5, false}, {3, true}, {-1, true}}) {
        pass->setNativeData({{"type_id", 22}, {"end_time", ServerTime::Now() + days * day}});
        EXPECT_EQ(Helpers::IsEnchantedPassReadyToRenew(), ready) << days;
    }
}

TEST_F(TrackTest, BarsAndNumbersShowItInEachOfTheirWays) {
    track({{100}, {250}, {400}});
    // Builds a widget on its own and returns what it shows: the bar in whole percent, or the text,
    // or "hidden" when the object is switched off. The fields refer to the object by its name,
    // "it".
    auto shown = [&](const char* display, bool asBar) {
        std::string json = asBar ? R"({"Image": {}, "PolishingImageFill": {"_image": "it"}, "name": "it",
                                       "RewardMilestoneProgressBar": {"_fillBar": "it"}})"
                                 : R"({"Label": {}, "PolishingTextTween": {"_text": "it"}, "name": "it",
                                       "RewardMilestonePolishingTextTween": {"_text": "it"}})";
        Object& made = Template::read("display", json)->copy();
        Map data{{"_display", display}, {"_reward_milestone", last}};
        asBar ? made.get<RewardMilestoneProgressBar>()->process(data)
              : made.get<RewardMilestonePolishingTextTween>()->process(data);
        // Gives the bar or the number time to run to its final value.
        seconds(1);
        if (asBar) return std::to_string(std::lround(100 * made.get<PolishingImageFill>()->getFillAmount()));
        return made.active() ? made.get<Label>()->text().string() : "hidden";
    };
    // At 175 the first target is past and 75 of the 150 up to the next are done: a third and half
    // a third make 50 percent. MilestonesProgress is simply 175 of 400, or 44 rounded. With
    // nothing claimed, BasedOnLastClaim still measures against 100 and is full.
    struct {
        const char* display;
        bool asBar;
        const char *underWay, *atTheEnd;
    } cases[] = {{"MilestonesProgress", true, "44", "100"},
                 {"BasedOnLastClaim", true, "100", "100"},
                 {"BasedOnCurrentProgress", true, "50", "100"},
                 {"BasedOnProgress", false, "75 / 150", "hidden"},
                 {"BasedOnLastClaim", false, "175/100", "hidden"},
                 {"ProgressPercentMilestone", false, "50%", "100%"},
                 {"TargetNextMilestone", false, "250", "∞"},
                 {"CountNextMilestone", false, "2", "∞"},
                 {"CountMilestone", false, "1", "∞"}};
    reach(175);
    for (auto& one : cases) EXPECT_EQ(shown(one.display, one.asBar), one.underWay) << one.display;
    reach(400);
    // With the last target reached and claimed there is no next one, so bars are full and texts
    // hide, show 100% or the sign for no end.
    claimed(400);
    for (auto& one : cases) EXPECT_EQ(shown(one.display, one.asBar), one.atTheEnd) << one.display;
}

TEST_F(TrackTest, AClaimThatComesToNothingCompletesAllTheSame) {
    TypeRowPtr target = track({{10}}).getMilestoneByIndex(0);
    // At progress 0 this does not matter, as no claim goes out; at 10 the claim is sent and turned
    // down.
    refusing = true;
    for (int32_t progress : {0, 10}) {  // never sent, and refused before its owner is ready
        reach(progress);
        auto claim = RewardMilestoneClaimAnimation::Claim(last, target, nullptr);
        // The outcome is known before play() is called, and the callback must still come, or
        // whoever waits for the animation would wait for ever.
        seconds(1);
        claim->play(says("done"));
        EXPECT_EQ(take(), "done ");
    }
}

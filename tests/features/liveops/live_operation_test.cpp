/*
 * Takes live operations through their whole life on a fake clock: made from a calendar, announced,
 * started, reset by the server, ended. Most tests schedule items with start and end given in
 * seconds from now, create the operations, let time pass and compare the events and commands that
 * came of it. Others look at how operations are found, linked and shown in tiles, dialogs and
 * panels. Listeners are attached after creation, so what happened before isn't heard.
 */
#include "bingo/room/bingo_room_settings.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "engine/run/app_events.hpp"
#include "features/liveops/kinds/bingo_room_operation.hpp"
#include "features/liveops/kinds/lobby_operation.hpp"
#include "features/liveops/kinds/no_reset_operation.hpp"
#include "features/liveops/panels/live_ops_panel1.hpp"
#include "features/liveops/panels/modal_live_ops_pop.hpp"
#include "framework/screens/context_queue.hpp"
#include "net/commands/live/operations.hpp"
#include "tests/features/liveops/operations_test.hpp"

namespace {
// A kind that the server resets, and that shows the row "looks" of its data.
class TestOperation : public LiveOperation {
    REGISTERED_CLASS
public:
    // typeRow gives null when the data names no "looks" row; display content is then left alone,
    // so most tests need no such table.
    void init(ScheduledItem& item, Registry& registry) override {
        LiveOperation::init(item, registry);
        if ((_liveOpTypeRow = typeRow("looks"))) setupDisplayContent();
    }
    // The request is passed as a function, so that it can be sent once more after a refusal.
    void prepare() override {
        resetWith([this](Reply reply) { Server::LiveOpsResetCrafting(1, id(), std::move(reply)); });
    }
};
// The name given here is the one that "class_name" in an item's data has to match.
const ClassInfo TestOperation::info("TestOperation", &LiveOperation::info, makes<TestOperation>());

class LiveOperationTest : public OperationsTest {
protected:
    void listen(LiveOperation& operation) {
        operation.onPreviewStart.add(says("preview"));
        operation.onStarted.add(says("started"));
        operation.onReady.add(says("ready"));
        operation.onEnded.add(says("ended"));
    }
};
}  // namespace

TEST_F(LiveOperationTest, IsAnnouncedStartsIsResetAndEnds) {
    // The preview begins at 20 - 10 = 10 seconds. The looks below fall at 8, 12, 24 and 54
    // seconds: before it, within it, after the start at 20 and after the end at 40.
    schedule(1, 20, 40, R"({"class_name": "TestOperation", "promoTime": 10})");
    create();
    listen(op(1));
    seconds(8);
    EXPECT_FALSE(op(1).preview());
    seconds(4);
    EXPECT_TRUE(op(1).preview());
    EXPECT_EQ(take() + commands(), "preview ");
    seconds(12);
    EXPECT_EQ(take() + commands(), "started ready LiveOpsResetCrafting");
    EXPECT_TRUE(op(1).active() && op(1).isReady());
    seconds(30);
    EXPECT_EQ(take() + commands(), "ended ");
}

TEST_F(LiveOperationTest, FollowsTheServersClockBothWays) {
    schedule(1, -5, 10);
    schedule(2, -5, 5000);
    create();
    // Operation 1 ends at 10. Set back by 20, the clock stands at about -5 after 15 seconds and at
    // 12 after 17 more.
    ServerTime::set(ServerTime::Now() - 20);
    seconds(15);
    EXPECT_FALSE(op(1).ended());
    seconds(17);
    EXPECT_TRUE(op(1).ended());
    ServerTime::set(ServerTime::Now() + 6000);
    seconds(2);
    EXPECT_TRUE(op(2).ended());
    listen(op(2));
    // Operation 2 ends at 5000, so going back 6000 puts it before its end again: it must come to
    // life and announce its start anew.
    ServerTime::set(ServerTime::Now() - 6000);
    seconds(2);
    EXPECT_EQ(take(), "started ");
    EXPECT_FALSE(op(2).ended());
}

TEST_F(LiveOperationTest, OneMadeInItsFirstSecondIsResetAllTheSame) {
    schedule(1, 3, 60, R"({"class_name": "TestOperation"})");
    // Calendar and operations are loaded in two steps, so that the clock can be brought to the
    // very second of the start between them.
    Scheduler::Bootstrap({});
    while (ServerTime::Now() < calendar[0]["start_time"].integer()) frames();
    LiveOps::CreateLiveOps();
    ASSERT_TRUE(op(1).started() && !op(1).active());
    listen(op(1));
    seconds(3);
    // The start came before the listeners, so only the reset is left to be heard.
    EXPECT_EQ(take(), "ready ");
}

TEST_F(LiveOperationTest, ARefusedResetIsAskedForAgainButEverMoreSeldom) {
    schedule(1, -5, 600, R"({"class_name": "TestOperation"})");
    Scheduler::Bootstrap({});
    seconds(1);
    // Set after the calendar has been fetched, so that what is refused is the reset and not the
    // calendar.
    refusing = true;
    LiveOps::CreateLiveOps();
    seconds(60);
    // Four attempts in a minute show that the waits grow; a later one then succeeds without
    // anything else to set it off.
    EXPECT_EQ(commands(),
              "SchedulerSync LiveOpsResetCrafting LiveOpsResetCrafting LiveOpsResetCrafting "
              "LiveOpsResetCrafting");
    EXPECT_FALSE(op(1).isReady());
    refusing = false;
    seconds(40);
    EXPECT_TRUE(op(1).isReady());
}

TEST_F(LiveOperationTest, OneThatIsAskedForTooEarlyBeginsInItsTime) {
    schedule(1, 30, 600, R"({"class_name": "TestOperation"})");
    create();
    refusing = true;
    // The server's clock jumps past the start at 30, and the reset is sent and refused. Back in
    // its own time, the operation may not ask again before the start.
    ServerTime::set(ServerTime::Now() + 40);
    seconds(2);
    ServerTime::set(ServerTime::Now() - 40);
    refusing = false;
    seconds(20);
    // About 22 seconds have passed, so this is the one early request; the next may come after 30.
    EXPECT_EQ(commands(), "LiveOpsResetCrafting");
    seconds(12);
    EXPECT_TRUE(op(1).isReady());
}

TEST_F(LiveOperationTest, AGameThatIsLeftOpenForDaysHearsOfNewOnes) {
    constexpr int day = 86400;
    schedule(1, -5, day, R"({"class_name": "TestOperation"})");
    schedule(3, -5, 9 * day);
    create();
    Clock::current().advance(3600);
    // Coming back to the game is a chance to fetch the calendar, but an hour is too short for
    // that.
    AppEvents::current().onPause(false);
    seconds(1);
    EXPECT_EQ(commands(), "LiveOpsResetCrafting") << "the calendar is still fresh";
    Clock::current().advance(2 * day);
    schedule(2, -5, day, R"({"class_name": "TestOperation"})");
    schedule(4, -5, day, "{}", {{"parent", 3}});
    // No return to the game this time: running on by itself has to be enough to notice the stale
    // calendar.
    seconds(63);
    EXPECT_EQ(commands(), "SchedulerSync LiveOpsResetCrafting") << "though he has stayed where he was";
    EXPECT_TRUE(op(2).active() && op(2).isReady());
    EXPECT_TRUE(op(1).ended());
    // Operation 3 was there before the new calendar and must take up the child that came with it.
    EXPECT_THAT(op(3).children(), testing::ElementsAre(&op(4)));
}

TEST_F(LiveOperationTest, APauseHoldsTheEndBack) {
    schedule(1, -5, 3);
    create();
    listen(op(1));
    op(1).endPauseSet();
    seconds(6);
    EXPECT_EQ(take(), "");
    // Two releases for one pause still bring a single end, and it comes at once, without time
    // passing.
    op(1).endPauseDisable();
    op(1).endPauseDisable();
    EXPECT_EQ(take(), "ended ");
}

TEST_F(LiveOperationTest, DoesNotStartWithoutItsPack) {
    table("asset_bundles", R"({"1": {"name": "fair", "req_ml": "[]"}})");
    // The start passes at 2 without the pack. The event for a completed download isn't enough to
    // start it, so the end is all that is heard.
    schedule(1, 2, 12, R"({"lobby_bundle_req": "fair"})");
    create();
    listen(op(1));
    seconds(5);
    (*AssetBundleLoader::OnBundleDownloadCompleted)("fair");  // but it has failed
    seconds(10);
    EXPECT_EQ(take(), "ended ");
}

TEST_F(LiveOperationTest, ASeriesMeansTheOccurrenceThatRunsOrComesNext) {
    schedule(3007, 100, 200, "{}", {{"series", 7}});
    schedule(2007, -5, 10, "{}", {{"series", 7}});
    schedule(1007, -200, -100, "{}", {{"series", 7}});
    create();
    // 7 is the series, not an item: it stands for the running 2007, then for 3007 that comes next,
    // and stays with 3007 when that is over. An item's own id still finds that item.
    EXPECT_EQ(op(7).id(), 2007);
    EXPECT_EQ(op(1007).id(), 1007);
    seconds(20);
    EXPECT_EQ(op(7).id(), 3007);
    seconds(200);
    EXPECT_EQ(op(7).id(), 3007);
    EXPECT_EQ(LiveOps::FindItemByContentId(0), nullptr);
}

TEST_F(LiveOperationTest, KindsAreFoundByNameAndFamiliesLinked) {
    table("lobby_variants", R"({"4": {"pregame_prefab": "winter"}})");
    schedule(1, -5, 60, R"({"class_name": "TestOperation"})", {{"thread", 2}});
    schedule(2, -9, 60, "", {{"thread", 2}, {"parent", 1}, {"category", "fair"}});
    schedule(3, -5, 60, R"({"class_name": "LiveOperationBingoRoom"})");
    schedule(4, -5, 60, "[]");
    schedule(5, -7, 60, R"({"class_name": "TestOperation"})", {{"parent", 1}});
    schedule(6, -8, 60, R"({"class_name": "TestOperation"})", {{"parent", 1}});
    schedule(7, 30, 60, R"({"class_name": "LobbyLiveOperation", "typeTables": {"lobby_variants": 4}})",
             {{"thread", 2}});
    create();
    seconds(2);
    // Seven are scheduled. Number 3 names a kind that can't be made, which is logged, and number 4
    // has a list for its data; the other five remain.
    EXPECT_EQ(LiveOps::LiveOperations().size(), 5u);
    EXPECT_THAT(logged, testing::HasSubstr("LiveOperationBingoRoom"));
    // These are 1, 5 and 6. Number 2 names no class and becomes a kind without reset, and 7 hasn't
    // started.
    EXPECT_EQ(posts.size(), 3u) << "each is reset once, also the children";

    EXPECT_TRUE(op<LiveOperationNoReset>(2).hasReset());
    EXPECT_EQ(op<LobbyLiveOperation>(7).pregame(), "winter");
    EXPECT_EQ(op(2).parent(), &op(1));
    // Number 2 is a child as well but of another kind. Of the two that fit, the single lookup
    // gives 5, which began later, while the list opens with 6, which began earlier.
    EXPECT_EQ(op(1).getChildOp<TestOperation>(), &op(5));
    EXPECT_EQ(op(1).getChildOps<TestOperation>().front(), &op(6));
    EXPECT_EQ(LiveOps::FindItemByThread(2), &op(2));
    EXPECT_EQ(LiveOps::FindItemByCategory("fair"), &op(2));
    EXPECT_EQ(LiveOps::FindItemsByThread(2, LiveOps::Which::All).size(), 3u);
    EXPECT_EQ(LiveOps::FindItemsByThread(2, LiveOps::Which::Running).size(), 2u);
}

TEST_F(LiveOperationTest, RoomsAreNamedInThreeWays) {
    struct Event : LiveOperationBingoRoom {
        using LiveOperationBingoRoom::createBingoRoomSettings;
    };
    table("bingo_rooms", R"({"3": {}, "5": {"display_content": "{\"icon\": \"own\", \"sky\": 2}"}})");
    // -1 by itself means every room; next to a named room it adds none. Text that isn't JSON gives
    // no rooms. A map brings data for its rooms, laid over the room's own content: the icon is
    // replaced, the sky stays.
    for (auto [rooms, made] : {std::pair{"[-1]", "3 5 "},
                               {"[-1, 0, 5]", "5 "},
                               {"soon", ""},
                               {R"({"5": {"icon": "star"}})", R"(5{"icon":"star","sky":2} )"}}) {
        Event event;
        event.createBingoRoomSettings(rooms);
        for (auto& room : event.bingoRoomSettings())
            tell(std::to_string(room->id()) + Convert::text(room->data()).string());
        EXPECT_EQ(take(), made);
    }
}

TEST_F(LiveOperationTest, ItsRowChoosesItsTile) {
    // The data of a case begins with a comma because it is spliced into the item's JSON behind
    // typeTables. "display" can take a tile away, but can't bring one where the row names none.
    const struct {
        Map columns;
        std::string data, tile;
    } cases[] = {
        {{}, R"(, "display": 1)", "none"},
        {{{"prefab", "panel"}}, "", "chicklet/ChickletLiveOps"},
        {{{"promo_prefab", "chicklet/ChickletLiveOpsIcons"}}, "", "chicklet/ChickletLiveOps"},
        {{{"promo_prefab", "own/tile"}}, "", "own/tile"},
        {{{"promo_prefab", "own/tile"}}, R"(, "display": 0)", "none"},
        {{{"promo_prefab", Map{{"prefab", "other/tile"}}}}, "", "other/tile"},
        {{}, R"(, "chicklet_lobby": "modal_message")", "modal/modalMessage"},
    };
    int32_t id = 0;
    for (auto& [columns, data, tile] : cases) {
        // Works on a copy, so the cases stay as they are. Both texts are filled with their
        // column's name, which is why the title is expected to be "name".
        Map all = columns.copy();
        for (const char* column : {"name", "description"}) all.set(column, column);
        row("looks", ++id, all);
        schedule(id, 9, 60,
                 R"({"class_name": "TestOperation", "typeTables": {"looks": )" + std::to_string(id) + "}" + data + "}");
    }
    create();
    // Counts from the start again, so that each case meets the operation made from it.
    id = 0;
    for (auto& one : cases) {
        LiveOperation& operation = op(++id);
        EXPECT_EQ(operation.display() ? operation.promoTemplate().string() : "none", one.tile) << id;
        EXPECT_EQ(operation.displayContent()["title"], Value("name"));
    }
}

TEST_F(LiveOperationTest, IsOnlyMarkedAsSeenWhenItHasPoppedUp) {
    schedule(1, 5, 60, R"({"main_queue_type": "EventLaunchOnly", "main_queue_pop": "pop"})");
    create();
    // The callback has to run even when nothing pops up, or the queue would stand still. Neither
    // this call nor the silenced one may send the flag, since that would use up the pop-up unseen.
    op(1).mainQueue(says("too early"));
    seconds(7);
    ContextQueue::disablePops();
    op(1).mainQueue(says("silenced"));
    ContextQueue::disablePops(false);
    EXPECT_EQ(take() + commands(), "too early silenced ");

    op(1).mainQueue(says("closed"));
    seconds(1);
    // The flag goes out as the dialog opens, while the callback waits until it is closed.
    EXPECT_EQ(take() + commands(), "SchedulerSetFlag");
    MonoModal::CloseAll();
    seconds(1);
    op(1).mainQueue(says("used up"));
    EXPECT_EQ(take(), "closed used up ");
}

TEST_F(LiveOperationTest, AMissingDialogStrandsNobody) {
    schedule(1, -5, 60,
             R"({"main_queue_type": "EventLaunchOnly", "main_queue_pop": "modal_message", "modal_education": "no"})");
    create();
    op(1).mainQueue(says("queue"));
    op(1).playEducation(says("education"));
    seconds(1);
    // With no dialog to open, both callbacks still run, and no flag is sent.
    EXPECT_EQ(take() + commands(), "queue education ");
    EXPECT_FALSE(op(1).educationPending() || open<MonoModal>());
}

TEST_F(LiveOperationTest, APanelCountsDownTheLastOperationOfItsThread) {
    struct Panel : LiveOpsPanel1 {
        using LiveOpsPanel1::_endCallback, LiveOpsPanel1::_op;
    };
    schedule(1, -9, 60);
    schedule(2, -5, 4);
    schedule(3, 30, 60);
    create();
    row("panels", 1, {{"key", "fair"}, {"data", Map{{"scheduler_thread", 1}}}});
    auto& panel = Object::make("panel").add<Panel>();
    panel.init(TypeSelect::Select("panels", 1), nullptr);
    panel._endCallback = says("over");
    // Of the two that have started, 2 began later; 3 lies in the future and doesn't count yet.
    EXPECT_EQ(panel._op, &op(2));
    for (const char* then : {"", "over "}) {
        // The expected text also picks the time: empty for the very second of the end, which is
        // not over yet, and "over " for one second later.
        ServerTime::set(op(2).endTime() + (*then ? 1 : 0));
        panel.updateTimer();
        EXPECT_EQ(take(), then);
    }
}

/*
 * Feeds the scheduler prepared server answers and checks which items it keeps, how it links them
 * and when it reports them. The fixture logs "+id" when an item becomes active and "-id" when it
 * ends. Rows are built relative to the current clock and pass through fetch(), which requests an
 * update and waits for the answer; after that the tests move time on or look items up by id or
 * thread.
 */
#include "framework/scheduler/scheduler.hpp"

#include "tests/net/server_test.hpp"

namespace {
class SchedulerTest : public ServerTest {
protected:
    SchedulerTest() {
        Scheduler::OnBecameActive->add([this](ScheduledItem& item) { tell("+" + std::to_string(item.id())); });
        Scheduler::OnBecameEnded->add([this](ScheduledItem& item) { tell("-" + std::to_string(item.id())); });
        Scheduler::OnInitialized->add([this] { tell("initialized"); });
    }
    // Times from now on.
    Map row(int id, int start, int end, int parent = 0, int thread = 1) {
        int64_t now = static_cast<int64_t>(Clock::current().utc());
        // Thread and data are sent as text, so the scheduler has to parse them: the data comes
        // back as a map with one entry.
        return {{"id", id},
                {"parent", parent},
                {"thread", std::to_string(thread)},
                {"data", R"({"a": 1})"},
                {"start_time", now + start},
                {"end_time", now + end}};
    }
    void fetch(const List& rows) {
        // The rows are captured by value because the answer stays in the fixture after this call
        // has returned.
        answer = [=](auto&) { return Json::write(Map{{"code", 1}, {"schedule", rows}}); };
        Scheduler::UpdateSchedule(0, 0, [this] { tell("end"); });
        frames(3);
    }
    static std::string ids(const std::vector<ScheduledItem*>& items) {
        std::string text;
        for (auto* item : items) text += std::to_string(item->id()) + " ";
        return text;
    }
};
}  // namespace

TEST_F(SchedulerTest, IsFetchedOnce) {
    setting("bootstrap_scheduler_foresight", "3600");
    answer = [](auto&) { return R"({"code":-1,"schedule":[]})"; };
    Scheduler::Bootstrap([this] { tell("a"); });
    // The first request is still under way, so this one joins it: one post, and both callbacks
    // run, the later one first. They run even though the server refuses.
    Scheduler::Bootstrap([this] { tell("b"); });
    frames(3);
    ASSERT_EQ(posts.size(), 1u);
    EXPECT_EQ(posts[0]["c"], "SchedulerSync");
    EXPECT_EQ(posts[0]["hindsight"], "259200");
    EXPECT_EQ(posts[0]["foresight"], "3600");
    EXPECT_EQ(take(), "b a ");
    EXPECT_FALSE(Scheduler::Initialized());
}

TEST_F(SchedulerTest, ItemsStartAndEndByTheServersClock) {
    // Item 2 is active already and 3 is long over, so neither is reported; 4 ends at this very
    // moment and is. The second row with id 1 is ignored in favour of the first, and the text is
    // skipped, which leaves four items.
    fetch({row(1, 3, 6), row(2, -5, 3), row(3, -5, -1), row(4, -5, 0), row(1, 0, 1), "no row"});
    EXPECT_EQ(take(), "-4 initialized end ");
    EXPECT_EQ(Scheduler::ScheduledItems().size(), 4u);
    seconds(2.5);
    EXPECT_EQ(take(), "");
    seconds(1.5);
    EXPECT_EQ(take(), "+1 -2 ");
    EXPECT_TRUE(Scheduler::FindItemBySchedulerId(1)->state<StateMachine::State>());
    seconds(10);
    EXPECT_EQ(take(), "-1 ");
}

TEST_F(SchedulerTest, ChildrenAreLinkedOnce) {
    // Item 1 arrives before its parent 2, so links cannot be made while the rows are read one by
    // one. An unknown parent (7) and an item that names itself (4) both give no parent.
    fetch({row(1, 0, 9, 2), row(2, 0, 9), row(3, 0, 9, 7), row(4, 0, 9, 4)});
    fetch({row(5, 0, 9, 2)});
    EXPECT_EQ(ids(Scheduler::FindItemBySchedulerId(2)->children()), "1 5 ");
    EXPECT_EQ(Scheduler::FindItemBySchedulerId(1)->parent()->id(), 2);
    EXPECT_EQ(Scheduler::FindItemBySchedulerId(3)->parent(), nullptr);
    EXPECT_EQ(Scheduler::FindItemBySchedulerId(4)->parent(), nullptr);
    EXPECT_EQ(Scheduler::FindItemBySchedulerId(1)->data()->size(), 1u);
}

TEST_F(SchedulerTest, FindsAThreadsItems) {
    TypeSelect::Singleton().register_("scheduler_threads",
                                      TypeTable::make("scheduler_threads", {{"2", Map{{"name", "events"}}}}));
    Game::Me()->defaultRow()->set("verbose", 1);
    fetch({row(1, -9, -5), row(2, -9, 5), row(3, 5, 9), row(4, 0, 5, 0, 2), row(5, 300'000, 300'001)});
    // Item 5 starts in 300000 seconds, beyond the foresight of 259200, and item 4 belongs to
    // thread 2. The longer reach of 400000 below takes in 5, but with a warning.
    EXPECT_EQ(ids(Scheduler::GetAllScheduledItemForThread(1, false)), "1 2 3 ");
    EXPECT_EQ(ids(Scheduler::GetAllScheduledItemForThread(1, 0, true)), "2 ");
    EXPECT_EQ(Scheduler::FindItemBySchedulerId(4)->thread()->getString("name"), "events");
    EXPECT_EQ(logged, "");
    EXPECT_EQ(ids(Scheduler::GetAllScheduledItemForThread(1, 400'000, true)), "2 3 5 ");
    EXPECT_THAT(logged, testing::HasSubstr("400000 is higher than the set foresight of 259200"));
}

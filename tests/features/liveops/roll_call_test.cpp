/*
 * Checks which roll calls a location shows, in what order and within which limits. Roll calls are
 * type rows whose Make opens TestOffer, which notes the row in the shared string and finishes at
 * once, so that the location can go on. fire() fires a location, lets a second pass and returns
 * the notes, where "3 1 complete" means row 3, then row 1, then the location's own callback.
 * Further tests bring in the server's answer, open modals, and operations that carry roll calls
 * for as long as they run.
 */
#include "features/liveops/rollcalls/roll_call_location.hpp"
#include "features/liveops/rollcalls/roll_call_modal.hpp"
#include "features/liveops/rollcalls/roll_call_operation.hpp"
#include "tests/features/liveops/operations_test.hpp"

namespace {
// Notes pile up until someone exchanges them away, as fire() does; a test that only reads them
// will find them again.
const PerWorld<std::string> shown;

// Notes the roll call that has opened it, and is done at once.
class TestOffer : public Component {
    REGISTERED_CLASS
    static void Make(Map data, RollCallDone done, Object*) {
        *shown += Convert::text(data["row_id"]).string() + Convert::text(data["extra"]).string() + " ";
        // A location that is never told would not go on to its next roll call.
        done.call();
    }
};
// Makes the function known by name, since a row refers to it only as class TestOffer and type
// Make.
const ClassInfo TestOffer::info("TestOffer", &Component::info, nullptr, {}, {}, {function("Make", &TestOffer::Make)});

class RollCallTest : public OperationsTest {
protected:
    // Location 3 is switched off and 4 ends after two. Number 9 is missing from the default list
    // in rollCall(), so only an operation brings anything there.
    RollCallTest() {
        table("roll_call_locations", R"({"1": {"name": "all", "active": 1, "behavior": "PopAll"},
            "2": {"name": "one", "active": 1, "behavior": "PopOne"}, "3": {"name": "off", "active": 0, "behavior": 1},
            "4": {"name": "two", "active": 1, "behavior": "None", "max_pops": 2},
            "9": {"name": "event", "active": 1, "behavior": "PopAll"}})");
    }
    // Without any limit and at the first four locations, unless it is said otherwise.
    static TypeRowPtr rollCall(int32_t id, const Map& columns = {}) {
        Map all =
            *read(R"({"name": "offer", "priority": 0, "active": "1", "req_ml": "[]", "active_locations": "[1,2,3,4]",
            "roll_call_type": "Make", "roll_call_data": {"class": "TestOffer"}, "max_roll_calls": -1,
            "max_roll_calls_session": -1, "cooldown_time": 0, "force_time": -1, "cooldown_attempts": 0,
            "force_attempts": -1})")
                 .ifMap();
        // Columns of the test win over the defaults, and writing the same id again with other
        // columns replaces what the case before had set.
        for (auto& [key, value] : columns) all.set(key, value);
        row("roll_calls", id, all);
        return TypeSelect::Select("roll_calls", id);
    }
    std::string fire(int32_t location, const RollCallLocation::Filter& filter = {}) {
        RollCallLocation::Make(location, [] { *shown += "complete"; })->fire(filter);
        seconds(1);
        // Returns the notes and empties them in one step, so the next call starts afresh.
        return std::exchange(*shown, {});
    }
};
}  // namespace

TEST_F(RollCallTest, Limits) {
    using enum RollCallLimits::Verdict;
    // After the columns come the times shown in all, the seconds since the last time, the attempts
    // and the times in this session. A cooldown_time of 60 must be exceeded: 60 seconds ago still
    // passes, 61 shows. A force_time is met at exactly its value and then overrides a spent
    // max_roll_calls or a running cooldown of attempts. With two of three cooldown_attempts made
    // the verdict is OnlyCount, even though req_ml is unmet.
    const struct {
        Map columns;
        int32_t total, ago, attempts, session;
        RollCallLimits::Verdict verdict;
    } cases[] = {
        {{{"max_roll_calls", 2}}, 1, 5, 0, 0, Show},
        {{{"max_roll_calls", 2}}, 2, 5, 0, 0, Pass},
        {{{"max_roll_calls_session", 1}}, 0, 0, 0, 1, Pass},
        {{{"max_roll_calls_session", 0}}, 0, 0, 0, 9, Show},
        {{{"req_ml", "0"}}, 0, 0, 0, 0, Pass},
        {{{"cooldown_time", 60}}, 1, 60, 0, 0, Pass},
        {{{"cooldown_time", 60}}, 1, 61, 0, 0, Show},
        {{{"max_roll_calls", 1}, {"force_time", 60}}, 1, 60, 0, 0, Show},
        {{{"req_ml", "0"}, {"force_time", 60}}, 0, 0, 0, 0, Pass},
        {{{"cooldown_attempts", 3}, {"req_ml", "0"}}, 1, 5, 2, 0, OnlyCount},
        {{{"cooldown_attempts", 3}}, 1, 5, 3, 0, Show},
        {{{"cooldown_attempts", 3}, {"force_attempts", 2}}, 1, 5, 2, 0, Show},
        {{{"cooldown_attempts", 3}, {"force_time", 5}}, 1, 5, 0, 0, Show},
    };
    TabulonRowPtr seen = (*Game::Me())["roll_calls"]->getOrCreate(1);
    for (auto& [columns, total, ago, attempts, session, verdict] : cases) {
        // The same row serves all cases, so each one sets all three columns again. An ago of 0 is
        // written as a last_seen_time of 0, not as this very moment.
        seen->setNativeData({{"seen_total", total},
                             {"last_seen_time", ago ? ServerTime::Now() - ago : 0},
                             {"attempts_current", attempts}});
        EXPECT_EQ(RollCallLimits(rollCall(1, columns)).judge(seen.get(), session), verdict) << Json::write(columns);
    }
}

TEST_F(RollCallTest, LocationsShowByPriorityAsManyAsTheyMay) {
    // Row 2 is inactive and row 5 names no location, which leaves 3, 1 and 4. Location 1 pops them
    // all, 2 only the first and 4 the first two. The inactive location 3 and the unknown 77 show
    // nothing but still complete.
    rollCall(1, {{"priority", 1}});
    rollCall(2, {{"priority", 5}, {"active", "0"}});
    // The priority inside roll_call_data counts here: 3 puts this row before row 1, although its
    // own column says 0.
    rollCall(3, {{"roll_call_data", Map{{"class", "TestOffer"}, {"priority", 3}}}});
    rollCall(4);
    rollCall(5, {{"active_locations", "[]"}});
    EXPECT_EQ(fire(1), "3 1 4 complete");
    // Of the three that location 1 would show, the filter leaves only 4.
    EXPECT_EQ(fire(1, {{"4", "5"}}), "4 complete");
    EXPECT_EQ(fire(2), "3 complete");
    EXPECT_EQ(fire(3), "complete");
    EXPECT_EQ(fire(4), "3 1 complete");
    EXPECT_EQ(fire(77), "complete");
    EXPECT_EQ(commands(), "") << "without limits the server need not know";
}

TEST_F(RollCallTest, OneWithLimitsWaitsForTheServersYes) {
    // Row 1 has a limit and waits for the server, while row 2 has one too but is told not to wait.
    // Refused, row 1 is skipped without using up its one time in this session, so it still shows
    // at the next firing and only then is spent.
    rollCall(1, {{"max_roll_calls_session", 1}});
    rollCall(2, {{"max_roll_calls", 5}, {"no_server_wait", 1}});
    refusing = true;
    EXPECT_EQ(fire(1), "2 complete");
    refusing = false;
    EXPECT_EQ(fire(1), "1 2 complete");
    // Empties the list of commands, so that the last check sees only what the third firing sends.
    commands();
    EXPECT_EQ(fire(1) + " " + commands(), "2 complete RollCall");
}

TEST_F(RollCallTest, TheServersYesWaitsForWhatHeHasOpenedMeanwhile) {
    // The limit is what sends this one by way of the server; 9 leaves room for both rounds.
    rollCall(1, {{"max_roll_calls_session", 9}});
    for (const char* opened : {"", "modal_message"}) {
        SCOPED_TRACE(opened);
        // This modal is up when the location fires and gone before the answer. Only one opened
        // after that, in the second round, holds the roll call back until it is closed.
        MonoModal::Make("modal_message");
        RollCallLocation::Make(1, [] { *shown += "complete"; })->fire();
        MonoModal::CloseAll();
        if (*opened) MonoModal::Make(opened);
        seconds(1);
        // Reads without emptying, so in the first round the same note is still there for the last
        // check.
        EXPECT_EQ(*shown, *opened ? "" : "1 complete");
        MonoModal::CloseAll();
        seconds(1);
        EXPECT_EQ(std::exchange(*shown, {}), "1 complete");
    }
}

TEST_F(RollCallTest, WhatCannotBeShownIsPassedOver) {
    // Exactly one of the first five opens a modal, and nothing is noted until that is closed. Row
    // 6 then follows although location 4 ends after two, so those passed over do not use up its
    // number.
    rollCall(1, {{"roll_call_type", "Trumpet"}});
    rollCall(2, {{"roll_call_data", Map{{"class", "ModalDevTools"}}}});
    rollCall(3, {{"roll_call_type", "Prefab"}, {"roll_call_data", Map{{"prefab", "modal/modalMessage"}}}});
    rollCall(4, {{"roll_call_type", "PrefabKey"}, {"roll_call_data", Map{{"prefab_key", "nothing"}}}});
    rollCall(5, {{"roll_call_type", "PrefabKey"}, {"roll_call_data", Map{{"prefab_key", "modal_message"}}}});
    rollCall(6);
    EXPECT_EQ(fire(4), "");
    EXPECT_EQ(MonoModal::OpenModals().size(), 1u);
    MonoModal::CloseAll();
    seconds(1);
    EXPECT_EQ(*shown, "6 complete");
}

TEST_F(RollCallTest, OperationsBringTheirsForTheirTime) {
    // The row's own location is 4. Operation 7 adds 1, 4 and the unknown 55, which does no harm,
    // and 8 gives its locations as text instead of a list.
    rollCall(1, {{"active_locations", "[4]"}, {"max_roll_calls_session", 1}});
    auto data = [](const char* rest) {
        return R"({"class_name": "RollCallLiveOperation", "typeTables": {"roll_calls": 1}, )" + std::string(rest) + "}";
    };
    schedule(7, -5, 10, data(R"("locations": [1, 4, 55], "extra": "a")"));
    schedule(8, 5, 30, data(R"("locations": "[1]", "extra": "b")"));
    schedule(10, -5, 99);
    schedule(11, -5, 99, data(R"("locations": [9], "extra": "c")"), {{"parent", 10}});
    create();
    EXPECT_EQ(fire(1), "1a complete");
    // Operation 7 has spent its one time at location 1, so here the plain row shows, without an
    // extra.
    EXPECT_EQ(fire(4), "1 complete");
    // Operation 8 begins five seconds after the start. Number 7 is still running but has nothing
    // left to show.
    seconds(5);
    EXPECT_EQ(fire(1), "1b complete") << "each has a cap of its own";
    // The roll call belongs to 11, which names 10 as its parent, and is opened through that
    // parent.
    op(10).modalOpenRollCall(says("opened"), nullptr);
    seconds(1);
    EXPECT_EQ(std::exchange(*shown, {}) + take(), "1c opened ");
    settings(R"({"314": {"name": "", "value": "0"}})");
    // With the session counts gone, only setting 314 can be what keeps the roll calls away.
    RollCall::SessionsPops->clear();
    EXPECT_EQ(fire(1), "complete");
}

TEST_F(RollCallTest, AWatchingLocationFiresAgainButCompletesOnce) {
    // The first row can never meet its requirement, the second does once currency 1 reaches 1.
    // Neither names a location, so both depend on the operation.
    rollCall(1, {{"active_locations", "[]"}, {"req_ml", "0"}});
    rollCall(2, {{"priority", 1}, {"req_ml", List{cell("currencies", 1, ">=", 1)}}});
    const char* data = R"({"class_name": "RollCallLiveOperation", "typeTables": {"roll_calls": 1}, "locations": [2]})";
    schedule(7, -5, 5, data);
    create();
    EXPECT_EQ(fire(2), "complete");
    (*Game::OnBeforeSceneReload)();  // that one watches no longer
    EXPECT_EQ(fire(2), "complete");
    set("currencies", 1, "amount", 1);
    // One note, from the second location alone, and no further "complete", as its callback has
    // already run. The time is long enough for the operation to end as well.
    seconds(6);
    EXPECT_EQ(*shown, "2 ");
}

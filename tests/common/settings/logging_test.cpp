/*
 * Log lines, stop watches and analytics events are checked against the player's record and the
 * settings. The fixture listens to the log and notes the length of the lines, which shows whether
 * a message was written and how it was cut. Time is moved by hand on the clock, and analytics are
 * read from the queue of BigData.
 */
#include "common/settings/logging.hpp"

#include "base/text/strings.hpp"
#include "engine/platform/profile.hpp"
#include "net/diagnostics/big_data.hpp"
#include "tests/common/common_test.hpp"

class Logging : public CommonTest {
protected:
    Logging() {
        ::Log::onLine().add([this](LogKind, std::string_view line) { lengths.push_back(line.size()); });
    }
    std::vector<size_t> lengths;
};
using testing::ElementsAre;
using testing::IsEmpty;

TEST_F(Logging, ThePlayersRecordSwitchesItOn) {
    // The lengths are cleared after the player is set, so the answer is about this one message.
    auto writes = [this](const Map& columns, std::string_view category) {
        player(columns);
        lengths.clear();
        Helpers::Log("hello", category);
        return !lengths.empty();
    };
    Helpers::Log("nobody is there");
    EXPECT_THAT(lengths, IsEmpty());
    // Both switches are needed for a category: "verbose" and the column named "log_" plus the
    // category. A message without a category needs "verbose" alone.
    EXPECT_FALSE(writes({{"verbose", 0}, {"log_exchanges", 1}}, "exchanges"));
    EXPECT_FALSE(writes({{"verbose", 1}}, "exchanges"));
    EXPECT_TRUE(writes({{"verbose", 1}, {"log_exchanges", 1}}, "exchanges"));
    EXPECT_TRUE(writes({{"verbose", 1}}, ""));
}

TEST_F(Logging, LongMessagesComeInPieces) {
    player({{"verbose", 1}});
    Helpers::Log(std::string(2500, 'a'));
    // Pieces hold up to 1023 characters, so 2500 gives 1023 + 1023 + 454.
    EXPECT_THAT(lengths, ElementsAre(1023, 1023, 454));
    lengths.clear();
    Helpers::LogWarning(std::string(1023, 'a'));
    // A message that fills its piece exactly is followed by an empty one.
    EXPECT_THAT(lengths, ElementsAre(1023, 0));
    Helpers::LogFormat(LogKind::Assertion, "never");
    // The assertion wrote nothing, so there are still the two lines from before.
    EXPECT_EQ(lengths.size(), 2u);
}

TEST_F(Logging, StopWatchesGoOnWhereTheyStopped) {
    player({{"verbose", 1}});
    Helpers::StopStopWatch("unknown");
    // The watch runs for 250 ms in both rounds and adds them up to 500. The full second falls
    // between stop and start and does not count.
    for (int i = 0; i < 2; ++i) {
        Helpers::StartStopWatch("start");
        Clock::current().advance(0.25);
        Helpers::StopStopWatch("start", Helpers::StopWatchOutput::None);
        Clock::current().advance(1);
    }
    std::string last;
    ::Log::onLine().add([&](LogKind, std::string_view line) { last = line; });
    Helpers::DisplayStopWatchStats("start");
    EXPECT_EQ(last, "StopWatch start Execution Time: 500 ms");
}

TEST_F(Logging, AnalyticsTakeOnlyTheEventsOnTheirList) {
    table("settings", R"({"1": {"name": "BigData_logs", "value": {"QA": ["purchasing"]}}})");
    // An accepted event stays pending until PopEvents, so the refused ones have to be tried first.
    auto send = [](Helpers::Log_type type, const char* event) {
        Helpers::BigDataLog(type, event, "2");
        return BigData::HasPendingEvents();
    };
    EXPECT_FALSE(send(Helpers::Log_type::QA, "purchasing"));  // a developer's own device
    PlatformProfile::current().shop = PlatformProfile::Shop::Google;
    EXPECT_FALSE(send(Helpers::Log_type::QA, "opening"));
    EXPECT_FALSE(send(Helpers::Log_type::Modals, "purchasing"));
    EXPECT_FALSE(send(Helpers::Log_type::Client, "purchasing"));
    EXPECT_TRUE(send(Helpers::Log_type::QA, "purchasing"));
    // The event's name and the "2" are joined by an underscore, and the data is JSON written into
    // a string.
    EXPECT_EQ(Json::write(BigData::PopEvents()),
              R"([{"_type":"purchasing_2","data":"{\"distro\":\"Android\",\"build\":\"1.71.1\"}"}])");
}

#include "net/diagnostics/big_data.hpp"
#include "net/diagnostics/error_reporting.hpp"
#include "tests/net/server_test.hpp"

using testing::HasSubstr;

namespace {
class ReportsTest : public ServerTest {
protected:
    ReportsTest() { ErrorReporting::Initialize(); }
    // The reports that arrived at the server since the last time.
    std::string reports() {
        seconds(1);
        std::string all;
        for (const Map& post : std::exchange(posts, {})) {
            Value parts = post["c"] == Value("Batch") ? Json::read(post["batches"].text()) : Value(List{post});
            for (const Value& part : *parts.ifList()) {
                (all += part["command"].text()) += ";";
                last = Json::read(part["details"].text());
            }
        }
        return all;
    }
    Value last;
};
}  // namespace

TEST_F(ReportsTest, ErrorsReachTheServerOnceAndWithTheLastLines) {
    setting("ignored_errors", R"(["harmless", 7])");
    for (int i = 0; i < 12; ++i) Log::message("line " + std::to_string(i));
    Log::error("a harmless one");
    Log::error("first");
    Log::error("first");
    Log::error("second");
    Log::error("first");
    EXPECT_EQ(reports(), "[C] first;[C] second;[C] first;");
    EXPECT_EQ(last["type"], Value("Error"));
    EXPECT_THAT(last["stackTrace"].text(), testing::StartsWith("ReportsTest_ErrorsReachTheServer")) << "who logged it";
    EXPECT_THAT(last["_systemStackTrace"].text(), testing::HasSubstr("ReportsTest_ErrorsReachTheServer"));
    EXPECT_EQ(last["_game"], Value("marigale"));
    ASSERT_EQ(last["logHistory"].ifList()->size(), 10u);
    EXPECT_EQ(last["logHistory"][0], Value("line 2"));

    for (int i = 0; i < 20; ++i) Log::error("error " + std::to_string(i));
    EXPECT_THAT(reports(), testing::EndsWith("error 6;"));  // ten on one screen
    (*Game::OnContextChange)(nullptr, nullptr);
    Log::error("on the next screen");
    EXPECT_EQ(reports(), "[C] on the next screen;");
}

TEST_F(ReportsTest, AServerThatOnlyTalksNonsenseIsNotFloodedWithReports) {
    answer = [](const Map&) { return "nonsense"; };
    Log::error("first");
    seconds(20);
    EXPECT_LE(posts.size(), 3u);
}

TEST_F(ReportsTest, OnlyWantedStatisticsTravel) {
    StatsLog::Log("spins");
    setting("client_stats_allowed", R"({"Stat":["spins"]})");
    StatsLog::Log("spins");
    StatsLog::Log("secrets");
    EXPECT_EQ(Json::write(StatsLog::PopEvents()), R"(["spins"])");
    EXPECT_FALSE(StatsLog::HasPendingStats());
}

#include <algorithm>

#include "base/log/log.hpp"
#include "base/text/strings.hpp"
#include "base/time/random.hpp"
#include "common/base/conversions.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/settling.hpp"
#include "sync/experiments/bucket_testing.hpp"
#include "sync/experiments/bucket_testing_sync.hpp"

// What the makers of the game want to know of a player. A device only says where to look: the server works it out.
namespace {
void updateMetrics(CommandCall& call) {
    std::vector<BucketTestingSync::Metric> metrics = BucketTestingSync::metricsOfPlayer();
    for (std::string_view entry : Strings::split(call.text("data"), ",")) {
        size_t place = 0;
        while (place < metrics.size() && entry != std::to_string(place) + "." + std::to_string(metrics[place].id))
            ++place;
        call.need(place < metrics.size());
        call.me().personal()->set(BucketTestingSync::columnOf(place), metrics[place].value());
    }
}

void contentAlarm(CommandCall& call) {
    TypeRowPtr alarm = call.needRow("content_alarms", "contentAlarmType");
    call.need(alarm->getBool("active") && alarm->getZML("ml")->canAfford());
    call.me().personal()->set("last_content_alarm", call.now);
    Log::message("player " + std::to_string(call.player()) + " " + alarm->getString("name").string());
}

// Each player comes into one bucket of every test that is under way, and stays in it.
const Settling joinTests("experiments", [](CommandCall& call, Elapsed) {
    TabulonRowPtr personal = call.me().personal();
    std::vector<BucketTesting::BucketJoin> joins = BucketTesting::joinsOfPlayer();
    size_t before = joins.size();
    for (TypeRow& test : TypeSelect::Select("_bucket_tests")) {
        std::vector<int32_t> buckets = Helpers::ConvertToIntList(test.getJsonList("buckets").value_or(List()));
        if (!test.getBool("active") || std::ranges::count(joins, test.id(), &BucketTesting::BucketJoin::test)) continue;
        auto drawn = static_cast<size_t>(Random::current().integer(0, std::ssize(buckets)));
        joins.push_back({test.id(), buckets.at(drawn)});
    }
    if (joins.size() == before) return;
    List told;
    for (auto [test, bucket] : joins) told.add(List{test, bucket});
    personal->set("bucket_joins", told);
    personal->set("bucket_test", joins[0].test);
    personal->set("bucket_id", joins[0].bucket);
});

const Command experimentCommands[] = {
    {"BucketTestingUpdate", updateMetrics},
    {"ContentAlarm", contentAlarm},
};
}  // namespace

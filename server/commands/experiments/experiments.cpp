#include "base/log/log.hpp"
#include "base/text/strings.hpp"
#include "server/commands/command.hpp"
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

const Command experimentCommands[] = {
    {"BucketTestingUpdate", updateMetrics},
    {"ContentAlarm", contentAlarm},
};
}  // namespace

#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "server/commands/command.hpp"

// Whether a player wants notifications. Until he has answered, his personal row has no such column.
namespace {
void toggleNotifications(CommandCall& call) {
    std::string_view wanted = call.text("disable");  // in spite of its name, "1" switches them on
    call.need(wanted == "0" || wanted == "1");
    call.me().personal()->set("notifs_disabled", wanted == "0" ? 1 : 0);
    if (wanted == "1") call.me().personal()->set("optout_notif", 0);  // he has changed his mind
}

void countNotificationPrompt(CommandCall& call) {
    TabulonRowPtr prompts = call.me()["stats"]->getOrCreate("notification_prompts");
    prompts->set("c", prompts->getInt("c") + 1);
}

// Once, to whoever has said that he lets them through.
void payNotificationBonus(CommandCall& call) {
    TabulonRowPtr personal = call.me().personal();
    bool allowed = personal->nativeData().has("notifs_disabled") && !personal->getBool("notifs_disabled");
    call.need(allowed && !personal->getBool("notif_bonus_paid"));
    personal->set("notif_bonus_paid", 1);
    call.reward(Helpers::settingString(Constants::Settings::NotificationBonus));
}

const Command notificationCommands[] = {
    {"NotifToggle", toggleNotifications},
    {"IOSNotifViewed", countNotificationPrompt},
    {"IOSNotifBonus", payNotificationBonus},
};
}  // namespace

#include "common/settings/settings.hpp"
#include "server/commands/command.hpp"

// What the settings switch for a player.
namespace {
// In spite of the columns' names, 1 is off.
void storeSwitch(CommandCall& call, std::string_view column, std::string_view parameter) {
    call.need(call.text(parameter) == "0" || call.text(parameter) == "1");
    call.me().personal()->set(column, call.text(parameter) == "1" ? 1 : 0);
}

// Once, to whoever lets notifications through.
void payNotificationBonus(CommandCall& call) {
    TabulonRowPtr personal = call.me().personal();
    call.need(!personal->getBool("notifs_disabled") && !personal->getBool("notif_bonus_paid"));
    personal->set("notif_bonus_paid", 1);
    call.reward(Helpers::settingString("notif_bonus_payout", "[]"));
}

const Command switchCommands[] = {
    {"ToastsSet", [](CommandCall& call) { storeSwitch(call, "enabled_toast", "auto"); }},
    {"AlliancesInviteToggle", [](CommandCall& call) { storeSwitch(call, "enabled_club_invites", "toggle"); }},
    {"IOSNotifBonus", payNotificationBonus},
};
}  // namespace

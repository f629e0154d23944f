#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "server/commands/command.hpp"

// What the settings switch for a player, and what he allows.
namespace {
// In spite of the columns' names, 1 is off.
void storeSwitch(CommandCall& call, std::string_view column, std::string_view parameter) {
    call.need(call.text(parameter) == "0" || call.text(parameter) == "1");
    call.me().personal()->set(column, call.text(parameter) == "1" ? 1 : 0);
}

// Once. The address itself only the service hears that will write.
void payForEmails(CommandCall& call) {
    TabulonRowPtr personal = call.me().personal();
    call.need(!personal->getBool("email_opt_in"));
    personal->set("email_opt_in", 1);
    call.reward(Helpers::settingString(Constants::Settings::EmailOptInReward));
}

const Command switchCommands[] = {
    {"ToastsSet", [](CommandCall& call) { storeSwitch(call, "enabled_toast", "auto"); }},
    {"AlliancesInviteToggle", [](CommandCall& call) { storeSwitch(call, "enabled_club_invites", "toggle"); }},
    {"NotifOptStatus", [](CommandCall& call) { storeSwitch(call, "optout_notif", "optStatus"); }},
    {"VideoAdsPermission", [](CommandCall& call) { storeSwitch(call, "targeted_ads_opted_out", "optedOut"); }},
    {"AnalyticsPermission", [](CommandCall& call) { storeSwitch(call, "analytics_opted_out", "optedOut"); }},
    {"TermsOptOut", [](CommandCall& call) { call.me().personal()->set("tos_accepted", 0); }},
    {"OptInEmail", payForEmails},
};
}  // namespace

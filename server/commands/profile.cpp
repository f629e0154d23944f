#include "base/text/elements.hpp"
#include "base/text/strings.hpp"
#include "common/settings/settings.hpp"
#include "server/commands/command.hpp"

// What players choose for themselves.
namespace {
constexpr size_t longestValue = 500;

// Columns that only the server writes: who somebody is, and what opens a door.
bool reserved(std::string_view column) {
    static constexpr std::string_view ours[] = {"level",         "alliance",      "dev",          "chat_key",
                                                "chat_key_time", "creation_time", "last_session", "lifetime_spend"};
    return column.empty() || column.size() > 60 ||
           std::find(std::begin(ours), std::end(ours), column) != std::end(ours);
}

void choose(CommandCall& call, const TabulonRowPtr& row, std::string_view column, std::string_view parameter) {
    if (reserved(column) || call.text(parameter).size() > longestValue) return call.refuse();
    row->set(column, call.parameters[parameter]);
}

bool goodName(std::string_view name) {
    auto length = static_cast<int32_t>(Elements::count(name));
    return name == Strings::trim(name) && length >= Helpers::settingInt("username_min", 1) &&
           length <= Helpers::settingInt("username_max", 16);
}

void setName(CommandCall& call) {
    if (!goodName(call.text("name"))) return call.refuse();
    call.me().defaultRow()->set("name", call.parameters["name"]);
}

const Command commands[] = {
    {"SetName", setName},
    {"CheckNameValidity",
     [](CommandCall& call) {
         if (!goodName(call.text("name"))) call.refuse();
     }},
    {"SetImage", [](CommandCall& call) { choose(call, call.me().defaultRow(), "image", "url"); }},
    {"SettingUser", [](CommandCall& call) { choose(call, call.me().defaultRow(), call.text("flag"), "value"); }},
    {"SettingPersonal", [](CommandCall& call) { choose(call, call.me().personal(), call.text("flag"), "value"); }},
    {"UserSetPreferredLobby",
     [](CommandCall& call) { choose(call, call.me().personal(), "preferred_lobby", "preferredLobby"); }},
    {"VideoAdsPermission",
     [](CommandCall& call) { choose(call, call.me().personal(), "targeted_ads_opted_out", "optedOut"); }},
    {"NotifOptStatus", [](CommandCall& call) { choose(call, call.me().personal(), "notif_opt_status", "optStatus"); }},
    {"RatingStateUpdate", [](CommandCall& call) { choose(call, call.me().personal(), "rating_state", "state"); }},
    {"ToastsSet", [](CommandCall& call) { choose(call, call.me().personal(), "toasts_auto", "auto"); }},
    {"TermsAccept",
     [](CommandCall& call) { call.me().personal()->set("tos_accepted", Helpers::settingInt("tos_version", 1)); }},
};
}  // namespace

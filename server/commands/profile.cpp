#include "base/text/elements.hpp"
#include "base/text/strings.hpp"
#include "common/settings/settings.hpp"
#include "engine/net/address.hpp"
#include "server/chat/rude_words.hpp"
#include "server/commands/command.hpp"

// What players choose for themselves.
namespace {
constexpr size_t longestValue = 500;

void choose(CommandCall& call, const TabulonRowPtr& row, std::string_view column, std::string_view parameter) {
    if (call.text(parameter).size() > longestValue) return call.refuse();
    row->set(column, call.parameters[parameter]);
}

bool goodName(std::string_view name) {
    auto length = static_cast<int32_t>(Elements::count(name));
    return name == Strings::trim(name) && length >= Helpers::settingInt("username_min", 1) &&
           length <= Helpers::settingInt("username_max", 16);
}

void setName(CommandCall& call, std::string_view parameter) {
    constexpr int tooSoon = -7, rude = -6, secondsBetweenChanges = 86400;
    TabulonRowPtr personal = call.me().personal();
    call.need(goodName(call.text(parameter)));
    call.need(!isRude(call.definitions, call.text(parameter)), rude);
    call.need(call.now >= personal->getLong("last_name_change") + secondsBetweenChanges, tooSoon);
    personal->set("last_name_change", call.now);
    choose(call, call.me().defaultRow(), "name", parameter);
}

// Other players' games will fetch it. Empty is no picture.
void setImage(CommandCall& call, std::string_view parameter) {
    auto address = NetAddress::read(call.text(parameter));
    call.need(call.text(parameter).empty() || (address && (address->scheme == "https" || address->scheme == "http")));
    choose(call, call.me().defaultRow(), "image", parameter);
}

// These two name their column. All that are not listed are the server's: they say who somebody is, or open a door.
void settingUser(CommandCall& call) {
    if (call.text("flag") == "name") return setName(call, "value");
    if (call.text("flag") == "image") return setImage(call, "value");
    call.refuse();
}

void settingPersonal(CommandCall& call) {
    constexpr std::string_view switches[] = {"fourCardOn", "bingo_streaks_game_active"};
    call.need(std::ranges::count(switches, call.text("flag")) > 0);
    choose(call, call.me().personal(), call.text("flag"), "value");
}

const Command commands[] = {
    {"SetName", [](CommandCall& call) { setName(call, "name"); }},
    {"CheckNameValidity",
     [](CommandCall& call) {
         if (!goodName(call.text("name"))) call.refuse();
     }},
    {"SetImage", [](CommandCall& call) { setImage(call, "url"); }},
    {"SettingUser", settingUser},
    {"SettingPersonal", settingPersonal},
    {"UserSetPreferredLobby",
     [](CommandCall& call) { choose(call, call.me().personal(), "preferred_lobby", "preferredLobby"); }},
    {"VideoAdsPermission",
     [](CommandCall& call) { choose(call, call.me().personal(), "targeted_ads_opted_out", "optedOut"); }},
    {"NotifOptStatus", [](CommandCall& call) { choose(call, call.me().personal(), "optout_notif", "optStatus"); }},
    {"RatingStateUpdate", [](CommandCall& call) { choose(call, call.me().personal(), "rating_state", "state"); }},
    {"TermsAccept",
     [](CommandCall& call) { call.me().personal()->set("tos_accepted", Helpers::settingInt("tos_version", 1)); }},
};
}  // namespace

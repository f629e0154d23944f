#include "server/commands/profile.hpp"

#include "base/text/elements.hpp"
#include "base/text/strings.hpp"
#include "common/base/texts.hpp"
#include "common/rules/typed_words.hpp"
#include "common/rules/word_filter.hpp"
#include "common/settings/config.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "engine/net/address.hpp"
#include "server/chat/rude_words.hpp"
#include "server/commands/clubs/club.hpp"
#include "server/commands/command.hpp"
#include "server/commands/others.hpp"
#include "server/players/given_name.hpp"
#include "sync/honours/vip_sync.hpp"

// What players choose for themselves.
namespace {
constexpr size_t longestValue = 500;

void choose(CommandCall& call, const TabulonRowPtr& row, std::string_view column, std::string_view parameter) {
    if (call.text(parameter).size() > longestValue) return call.refuse();
    row->set(column, call.parameters[parameter]);
}

// The game signs its letters with its name, and nobody else may ask for something in it.
bool isTheGames(std::string_view name) {
    return WordFilter({Config::AppName}).finds(searchable(name));
}

void needGoodName(CommandCall& call, std::string_view name) {
    constexpr int tooShort = -2, tooLong = -3, rude = -6;
    call.need(TypedWords::fit(name, static_cast<size_t>(Helpers::settingInt("username_max", 16))), tooLong);
    call.need(std::cmp_greater_equal(Elements::count(name), Helpers::settingInt("username_min", 1)) &&
                  !TypedWords::blank(name),
              tooShort);
    call.need(name == Strings::trim(name) && name.find('\n') == std::string_view::npos);
    call.need(!isRude(call.definitions, name) && !isTheGames(name), rude);
}

// How the player has come by something: 0 nobody has cared, 1 from an account of his, 2 he has chosen it himself.
constexpr int64_t byItself = 1, chosen = 2;

// What he has chosen himself nothing else replaces.
int64_t needMethod(CommandCall& call, const TabulonRowPtr& row, std::string_view column) {
    int64_t method = call.number("method") == byItself ? byItself : chosen;
    call.need(method == chosen || row->getInt(column) != chosen);
    return method;
}

// Whoever knows him learns what he is called now.
void changeName(CommandCall& call, const Text& name) {
    if (name == call.me().name()) return;
    call.store.accounts.rename(call.player(), call.me().name(), name);
    call.me().defaultRow()->set("name", name);
    std::optional<Club> club = Club::mine(call);
    if (!club) return;
    club->member(call.me().id())->set("name", name);  // also for those who don't know him
    club->wakeMembers();
}

// A chosen name stays for a day, once he has had time to correct what he has typed.
void setName(CommandCall& call, std::string_view parameter) {
    constexpr int tooSoon = -7, secondsToCorrect = 600, secondsBetweenChanges = 86400;
    TabulonRowPtr personal = call.me().personal(), user = call.me().defaultRow();
    needGoodName(call, call.text(parameter));
    int64_t method = needMethod(call, user, "name_method");
    call.need(method == chosen || personal->getLong("last_name_change") == 0);
    int64_t sinceChange = call.now - personal->getLong("last_name_change");
    call.need(sinceChange < secondsToCorrect || sinceChange >= secondsBetweenChanges, tooSoon);
    if (method == chosen && sinceChange >= secondsToCorrect && call.text(parameter) != call.me().name().view())
        personal->set("last_name_change", call.now);
    changeName(call, Text(call.text(parameter)));
    user->set("name_method", method);
}

void setLanguage(CommandCall& call) {
    const Text language(call.text("lang"));
    bool spoken = false;
    for (auto& [id, row] : call.definitions.rows("languages"))
        spoken |= row["code"] == language && row["active"] == Value(1);
    call.need(spoken);
    call.me().defaultRow()->set("lang", language);
    translateGivenName(call);
    // The regulars in his club have their names in that language, too.
    if (TabulonObject* club = call.world.club()) call.whole.push_back({"alliance", club->id().string()});
}

// Other players' games will fetch it, so it never leads to what runs on their own devices. Empty is no picture; one of
// this server's own is kept without its address, which may be another one tomorrow.
void setImage(CommandCall& call, std::string_view parameter) {
    auto address = NetAddress::read(call.text(parameter));
    size_t own = call.text(parameter).find("/clients/art/");
    call.need(call.text(parameter).empty() ||
              (address && (own != std::string_view::npos || (address->scheme == "https" && !address->loopback()))));
    TabulonRowPtr user = call.me().defaultRow();
    int64_t method = needMethod(call, user, "image_method");
    choose(call, user, "image", parameter);
    if (own != std::string_view::npos) user->set("image", Text(call.text(parameter).substr(own + 1)));
    user->set("image_method", method);
}

void setContactInfo(CommandCall& call) {
    TabulonRowPtr personal = call.me().personal();
    call.need(Helpers::isEmailValid(call.text("email")));
    int64_t method = needMethod(call, personal, "contant_info_method");
    for (const char* column : {"email", "first_name", "last_name"}) choose(call, personal, column, column);
    personal->set("contant_info_method", method);
}

// These two name their column. All that are not listed are the server's: they say who somebody is, or open a door.
void settingUser(CommandCall& call) {
    if (call.text("flag") == "name") return setName(call, "value");
    if (call.text("flag") == "image") return setImage(call, "value");
    call.refuse();
}

void settingPersonal(CommandCall& call) {
    if (call.text("flag") == "leftovers_sold") return (void)call.me().personal()->set("leftovers_sold", "");  // seen
    constexpr std::string_view switches[] = {"fourCardOn", "bingo_streaks_game_active", VipSync::thanksDue};
    call.need(std::ranges::count(switches, call.text("flag")) > 0);
    choose(call, call.me().personal(), call.text("flag"), "value");
}

const Command commands[] = {
    {"SetName", [](CommandCall& call) { setName(call, "name"); }},
    {"CheckNameValidity", [](CommandCall& call) { needGoodName(call, call.text("name")); }},
    {"LangSet", setLanguage},
    {"SetImage", [](CommandCall& call) { setImage(call, "url"); }},
    {"SetContactInfo", setContactInfo},
    {"SettingUser", settingUser},
    {"SettingPersonal", settingPersonal},
    {"UserSetPreferredLobby",
     [](CommandCall& call) {
         call.need(call.text("preferredLobby") == Constants::General::LobbyContext);  // there is no other
         choose(call, call.me().personal(), "preferred_lobby", "preferredLobby");
     }},
    {"TermsAccept",
     [](CommandCall& call) { call.me().personal()->set("tos_accepted", Helpers::settingInt("tos_version", 1)); }},
};
}  // namespace

void translateGivenName(CommandCall& call) {
    TabulonRowPtr user = call.me().defaultRow();
    if (user->getInt("name_method") == chosen) return;
    changeName(
        call, GivenName::translated(call.definitions, call.player(), call.me().name().view(), user->getString("lang")));
}

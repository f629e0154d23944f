#include "data/user/user.hpp"

#include <cstdio>
#include <limits>

#include "base/text/strings.hpp"
#include "base/time/clock.hpp"
#include "common/game/screens.hpp"
#include "common/game/session.hpp"
#include "common/platform/support.hpp"
#include "common/settings/settings.hpp"
#include "data/live/authority_server.hpp"
#include "data/ml/features/feature_link.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user_analytics.hpp"
#include "net/commands/account/profile.hpp"
#include "net/commands/round/round.hpp"

const ObjectClass userClass("user", ObjectClass::make<User>);

User::User(Text id, Text type, TabulonAuthority& authority)
    : TabulonObject(std::move(id), std::move(type), authority) {}
User::~User() = default;

// Who it is

Text User::name() {
    return Strings::replace(Convert::text(val("name")), "\\", "");
}

int32_t User::getLevel() {
    constexpr const char* migration = "levelMigration";
    int32_t level = getInt("level");
    TabulonRowSet* tutorials = level > 1 ? (*this)["tutorials"] : nullptr;
    TabulonRowPtr seen = tutorials ? tutorials->where("key_name", "=", migration)->first() : nullptr;
    if (!seen || seen->getInt("seen") != 0) return level;
    TypeTable* definitions = TypeSelect::Singleton().find("tutorials");
    TypeRow* tutorial = definitions ? definitions->firstWhere("key_name", migration) : nullptr;
    return tutorial && tutorial->getZML("req_ml")->canAfford() ? 1 : level;
}

Alliance* User::alliance() {
    int32_t id = valInt("alliance");
    return id == 0 ? nullptr : TabulonAuthorityServer::Singleton().get<Alliance>(std::to_string(id));
}

int32_t User::vipUser() {
    return Game::Me() ? Game::Me()->getInt("varodozoved") : 0;
}

// How rounds are played

bool User::fastMode() {
    if (isDev() && (getInt("fast_mode") != 0 || getInt("fast_mode_daub") != 0)) return true;
    return playsByItself(4, std::numeric_limits<int32_t>::max());
}
bool User::autoDaub() {
    if (isDev() && (getInt("auto_daub_mode") != 0 || getInt("fast_mode_daub") != 0)) return true;
    return playsByItself(4, 5);
}
bool User::playsByItself(int32_t leastBoost, int32_t mostBoost) {
    TabulonRowPtr own = personal();
    if (!own || !own->getBool("auto_play") || !Helpers::settingBool("auto_play", false)) return false;
    if (!Game::inRound()) return false;
    int32_t boost = RoundLink::current().cardBoostLevel();
    return boost >= leastBoost && boost <= mostBoost;
}

// What is worn

int32_t User::equipped(std::string_view slotSetting) {
    TabulonRowSet* slots = (*this)["customization_slots"];
    return slots ? slots->getOrCreate(Helpers::settingInt(slotSetting, 0))->getInt("equipped") : 0;
}
TypeRowPtr User::getActiveDaubber() {
    TypeRowPtr dauber = TypeSelect::Select("customizations", equipped("dauber_customization_slot"));
    return dauber ? dauber : TypeSelect::Select("customizations", 1);
}
TypeRowPtr User::getActiveFrame() {
    TypeRowPtr frame = TypeSelect::Select("customizations", equipped("frame_customization_slot"));
    return frame ? frame : TypeSelect::Select("customizations", Helpers::settingInt("default_frame", 0));
}

// The lobby

Text User::getLobbyContext() {
    constexpr int32_t defaultLobby = 544, plainLobby = 119;
    TabulonRowPtr own = Game::Me() ? Game::Me()->personal() : nullptr;
    Text context = own ? own->getString("preferred_lobby") : Text("0");
    if (context == "0") context = Helpers::settingString(defaultLobby);
    if (context != "contextLobby") return context;
    bool plain = Convert::integer32(Helpers::NamingService(plainLobby)).value_or(0) != 0;
    return plain ? "contextLobby" : "contextProgressionLobby";
}
void User::setLobbyContext(const Text& cachedContext) {
    TabulonRowPtr own = personal();
    if (own && own->getString("preferred_lobby") != cachedContext) Server::UserSetPreferredLobby(cachedContext);
}

// Level-ups

void User::levelUp(std::function<void(const ServerRequest&)> callback, const Map& additionalParameters) {
    auto risen = [callback](const ServerRequest& reply) {
        if (reply.wasSuccessful()) {
            int32_t level = Convert::integer32(reply["new_level"]).value_or(0);
            const List* payout = reply["payout"].ifList();
            (*OnLevelUp)(level, *TabulonML::Make(payout ? *payout : List()));
            (*OnAttribute)("level", level);
        }
        if (callback) callback(reply);
    };
    Server::LevelUp2(risen, additionalParameters);
}

// Those who help players

std::vector<Text> User::GetSupportTags() {
    if (vipUser() != 1) return {};
    return {"varodozoved"};
}

Map User::GetCustomMetaData() {
    int minutes = Clock::current().utcOffset() / 60;
    char zone[16];
    std::snprintf(zone, sizeof zone, "UTC%c%02d:%02d", minutes < 0 ? '-' : '+', std::abs(minutes) / 60 % 100,
                  std::abs(minutes) % 60);
    Map data = Helpers::GetCustomSupportMetaData();
    data.set("timezone", zone);
    return data;
}

void User::initUserAnalytics() {
    if (!_analytics && this == Game::Me()) _analytics = std::make_unique<UserAnalytics>(*this);
}

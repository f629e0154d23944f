#include "common/platform/player_switches.hpp"

#include "base/registry/enum_info.hpp"
#include "base/time/clock.hpp"
#include "base/value/convert.hpp"
#include "common/game/session.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/net/http.hpp"

namespace {
int32_t personal(std::string_view column) {
    TabulonRowPtr row = Game::Me() ? Game::Me()->personal() : nullptr;
    return row ? row->getInt(column) : 0;
}
bool isDeveloper() {
    return Game::Me() && Game::Me()->isDev();
}
}  // namespace

bool Helpers::ConnectionAvailable() {
    return Game::Me() != nullptr;
}
bool Helpers::InternetAvailable() {
    return Http::current().reachable(Config::ApiEndpoint());
}

Config::Reliability Helpers::ConnectionReliability() {
    using enum Config::Reliability;
    if (!isDeveloper()) return Perfect;
    Text wanted = Convert::text(Game::Me()->val("connection_speed"));
    const int64_t* found = EnumInfo::of<Config::Reliability>()->find(wanted);
    return found ? static_cast<Config::Reliability>(*found) : Perfect;
}

bool Helpers::DevChat() {
    return isDeveloper() && Game::Me()->getInt("dev_chat") != 0;
}
bool Helpers::DevMode() {
    return isDeveloper() && Game::Me()->personal() && Game::Me()->personal()->getString("environment") == "dev";
}

bool Helpers::AcceptedTerms() {
    return personal("tos_accepted") >= settingInt("tos_version", 0);
}
bool Helpers::RequiresPrompt() {
    int offset = Clock::current().utcOffset();
    return offset >= -3600 && offset <= 2 * 3600;
}
bool Helpers::AdvertisingDisabled() {
    return personal("targeted_ads_opted_out") == 1;
}

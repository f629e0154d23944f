#include "common/platform/support.hpp"

#include "base/text/format.hpp"
#include "base/time/clock.hpp"
#include "common/game/session.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"

std::string_view Helpers::SupportPlatformName(int32_t distributionPlatform) {
    constexpr std::string_view names[] = {"android", "ios", "amazon"};
    return distributionPlatform >= 0 && distributionPlatform < 3 ? names[distributionPlatform] : "dev";
}

Map Helpers::GetSupportCustomFields() {
    User* player = Game::Me();
    TabulonRowPtr personal = player ? player->personal() : nullptr;
    if (!personal) return {};
    TabulonRowSet* stats = player->getRowSet("stats");
    auto count = [stats](const char* name) { return stats ? stats->getOrCreate(name)->getInt("c") : 0; };
    auto number = [](Value value) { return Map{{"type", "number"}, {"value", std::move(value)}}; };

    // The help desk shows it as it is, and wants the player's own calendar day.
    int64_t born = personal->getLong("creation_time");
    born += Clock::current().utcOffset(static_cast<double>(born));
    float spent = personal->getFloat("lifetime_spend");
    return {{"alliance_id", number(player->alliance() ? player->alliance()->id() : Text("0"))},
            {"player_ltv", number(spent != 0 ? Value(Format::number(spent)) : Value(count("lifetime_spend")))},
            {"player_30d", number(count("spend_last_30_days"))},
            {"player_60d", number(count("spend_last_60_days"))},
            {"register_date", Map{{"type", "date"}, {"value", born * 1000}}}};
}

Map Helpers::GetCustomSupportMetaData() {
    return {};
}

/*
 * Judges from a placement's row, the player's usage rows and the settings whether an ad is still
 * within its limits. Nothing is written: a count from an earlier day is just read as zero.
 */
#include "services/ads/ad_caps.hpp"

#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "net/pipeline/server_time.hpp"

bool AdCaps::isInterstitial(const TypeRow& placement) {
    return placement.columns()["ad_type"].text() == "Interstitial";
}

TabulonMLPtr AdCaps::requirementOfAll() {
    TabulonMLPtr rule = Helpers::settingZML("ads_req_ml");
    return rule ? rule : TabulonML::Make(List());
}

int32_t AdCaps::usedToday(const TabulonRow& usage) {
    constexpr int64_t day = 86400;
    // With getDay() at 20000 the day begins at 1728000000, and a last use before that counts as 0.
    return usage.getLong("last_used") < ServerTime::getDay() * day ? 0 : usage.getInt("used_today");
}

bool AdCaps::coolingDown(const TypeRow& placement, const TabulonRow& usage) {
    int32_t cooldown = placement.getInt("cooldown");
    return cooldown > 0 && ServerTime::Now() < usage.getLong("last_used") + cooldown;
}

bool AdCaps::usedUp(const TypeRow& placement, const TabulonRow& usage) {
    int32_t most = placement.getInt("max_daily");
    // A maximum of -1 means no limit, while 0 bars the placement at once, since 0 >= 0.
    return most != -1 && usedToday(usage) >= most;
}

bool AdCaps::reachedDailyLimit(User& player) {
    int32_t most = Helpers::settingInt("ad_watch_daily_max", -1), used = 0;
    if (most == -1) return false;
    for (TabulonRow& usage : player["ad_placements"]) used += usedToday(usage);
    return used >= most;
}

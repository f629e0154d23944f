#include "data/user/user_analytics.hpp"

#include "common/settings/constants.hpp"
#include "data/user/user.hpp"

UserAnalytics::UserAnalytics(User& me) {
    auto watch = [this](const TabulonRowPtr& row, void (UserAnalytics::*changed)(TabulonRow*)) {
        if (!row) return;
        (this->*changed)(row.get());
        row->onUpdate.add(this, changed);
    };
    if (TabulonRowSet* currencies = me["currencies"])
        for (int32_t id : {Constants::Currencies::ClubBallId, Constants::Currencies::BingoTokenId})
            watch(currencies->getOrCreate(id), &UserAnalytics::onCurrencyUpdate);
    if (TabulonRowSet* powerUps = me["power_ups"]) {
        onPowerUpsUpdate(nullptr);
        powerUps->onUpdate.add(this, &UserAnalytics::onPowerUpsUpdate);
    }
    if (TabulonRowSet* stats = me["stats"])
        watch(stats->getOrCreate("games_completed"), &UserAnalytics::onGamesCompletedUpdate);
    watch(me.personal(), &UserAnalytics::OnPersonalUpdate);
    watch(me.defaultRow(), &UserAnalytics::onDefaultRowUpdate);

    _begun = true;
    if (TabulonRowPtr personal = me.personal()) logBucketJoin(personal.get());
}

int32_t UserAnalytics::bucket(double amount) {
    int32_t found = 0;
    for (int32_t value : {10, 100, 1000, 10'000, 100'000})
        if (value < amount) found = value;
    return found;
}

bool UserAnalytics::report(const char* attribute, int32_t value) {
    if (std::exchange(_last[attribute], value) == value || !_begun) return false;
    (*User::OnAttribute)(attribute, value);
    return true;
}

void UserAnalytics::onCurrencyUpdate(TabulonRow* row) {
    bool tokens = row->rowKey() == std::to_string(Constants::Currencies::BingoTokenId);
    report(tokens ? "token_balance" : "club_ball_balance", bucket(row->getDouble("amount")));
}
void UserAnalytics::onPowerUpsUpdate(TabulonRow*) {
    report("powerup_balance", bucket(User::powerUpBank()));
}
void UserAnalytics::onGamesCompletedUpdate(TabulonRow* row) {
    int32_t games = row->getInt("c");
    if (_begun && games < _lastGamesPlayed + 10) return;
    _lastGamesPlayed = games / 10 * 10;
    report("games_completed", _lastGamesPlayed);
}
void UserAnalytics::onDefaultRowUpdate(TabulonRow* row) {
    report("alliance_id", row->getInt("alliance"));
}
void UserAnalytics::OnPersonalUpdate(TabulonRow* row) {
    report("last_seasons_pass_bought", row->getInt("last_season_pass_bought"));
    int32_t rating = row->getInt("rating_state");
    if (report("rating_state", rating)) (*User::OnAttribute)("ratingSubmit", rating);
    if (_begun) logBucketJoin(row);
}
void UserAnalytics::logBucketJoin(TabulonRow* personal) {
    int32_t bucket = personal->getInt("bucket_id");
    if (bucket >= 1) report("bucket_id", bucket);
}

#pragma once

#include "data/live/row.hpp"

class User;

// Watches the rows of the player who is signed in and reports, through User::OnAttribute, what has changed since
// then: balances only by their order of magnitude, games by tens.
class UserAnalytics : public Tracked {
public:
    explicit UserAnalytics(User& me);

    // 0, 10, 100 … 100000: the last that is below the amount.
    static int32_t bucket(double amount);

private:
    void onCurrencyUpdate(TabulonRow* row);
    void onPowerUpsUpdate(TabulonRow*);
    void onGamesCompletedUpdate(TabulonRow* row);
    void onDefaultRowUpdate(TabulonRow* row);
    void OnPersonalUpdate(TabulonRow* row);
    void logBucketJoin(TabulonRow* personal);
    // Whether it was another value before.
    bool report(const char* attribute, int32_t value);

    std::unordered_map<std::string_view, int32_t> _last;
    int32_t _lastGamesPlayed = 0;
    bool _begun = false;  // until then only the values are noted
};

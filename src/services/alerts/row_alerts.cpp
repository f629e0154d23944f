/*
 * Counts what waits for the player in the player's own rows, and registers each such kind by its
 * name. One family counts the rows of a set for which `waits` is true; the other reads the amount
 * of one currency. Both subscribe while they are constructed to the rows they read, and recount
 * when these change. Without a player or the row set there is nothing to follow, and the count
 * stays zero.
 */
#include <algorithm>

#include "base/value/convert.hpp"
#include "common/game/session.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/alerts/alert_manager.hpp"

// The kinds of alerts that need nothing but the player's rows.
namespace {
TabulonRowSet* playersRows(std::string_view name) {
    return Game::Me() ? Game::Me()->getRowSet(name) : nullptr;
}

// How many rows of a set wait for the player.
class AlertOfRows : public Alert {
protected:
    // To be called from the constructor of the derived kind, not from one in this class:
    // `updateCount` ends in `waits`, which is pure virtual here and can only be reached once the
    // derived part is being constructed.
    void follow(std::string_view rowSet) {
        _rows = playersRows(rowSet);
        if (!_rows) return;
        recountOn(_rows->onUpdate);
        recountOn(_rows->onDelete);
        updateCount();
    }
    virtual bool waits(const TabulonRow& row) const = 0;

private:
    int32_t tabulateCount() override {
        int32_t waiting = 0;
        for (TabulonRow& row : _rows.get()) waiting += waits(row);
        return waiting;
    }
    Ref<TabulonRowSet> _rows;
};

class AlertMessages : public AlertOfRows {
public:
    AlertMessages() { follow("messages"); }

private:
    bool waits(const TabulonRow& row) const override {
        if (row.getLong("read_time") == 0) return row.getLong("send_time") < ServerTime::Now() + _maxAge;
        // A message that has been read still waits while it has an attachment other than "[]" that
        // is not opened.
        return row.getString("attachment") != "[]" && row.getInt("att_opened") == 0;
    }
    int64_t _maxAge = Helpers::settingInt("message_max_age", 0);
};

class AlertTournaments : public AlertOfRows {
public:
    AlertTournaments() { follow("tournament_prizes"); }

private:
    bool waits(const TabulonRow& row) const override { return row.getInt("claimed") == 0 && row.getInt("tier_id") > 0; }
};

class AlertFriends : public AlertOfRows {
public:
    AlertFriends() { follow("friends"); }

private:
    bool waits(const TabulonRow& row) const override { return row.getString("state") == "Asked"; }
};

class AlertClubDaubs : public AlertOfRows {
public:
    AlertClubDaubs() { follow("club_card_cells"); }

private:
    bool waits(const TabulonRow& row) const override { return row.getString("status") == "Daubed"; }
};

// How much of a currency the player has.
class AlertOfCurrency : public Alert {
protected:
    explicit AlertOfCurrency(int32_t currency) {
        TabulonRowSet* currencies = playersRows("currencies");
        if (!currencies) return;
        // Creates the row when the player has none for this currency, so that there is something
        // to follow and the first gain is counted.
        _row = currencies->getOrCreate(currency).get();
        recountOn(_row->onUpdate);
        updateCount();
    }
    int32_t tabulateCount() override { return _row ? _row->getInt("amount") : 0; }

private:
    Ref<TabulonRow> _row;
};

struct AlertClubBalls : AlertOfCurrency {
    AlertClubBalls() : AlertOfCurrency(13) {}
};

struct AlertMinigames : AlertOfCurrency {
    AlertMinigames() : AlertOfCurrency(4) {}
};

struct AlertMinigamesLimited : AlertMinigames {
    // `init` sets the threshold after the base has counted. With 99, an amount of 40 is still what
    // `count()` gives, but it adds nothing to a sum.
    explicit AlertMinigamesLimited(int32_t displayThreshold) { init(displayThreshold); }
};

// The golden spins, and the day's free one.
class AlertWheelSpins : public AlertOfCurrency {
public:
    AlertWheelSpins() : AlertOfCurrency(23) {
        if (TabulonRowPtr personal = Game::Me() ? Game::Me()->personal() : nullptr) recountOn(personal->onUpdate);
        // Counts once more because, while the base constructor ran, the call reached the base's
        // own `tabulateCount` and the free spin was missing. With 3 golden spins and a free one
        // this gives 4.
        updateCount();
    }

private:
    int32_t tabulateCount() override {
        return AlertOfCurrency::tabulateCount() + (Game::Me() && User::dailySpinReset());
    }
};

template <class Kind>
AlertPtr withoutParameters(const List&) {
    return std::make_shared<Kind>();
}

const AlertKind rowKinds[] = {
    {Constants::Alerts::AlertMessages, withoutParameters<AlertMessages>},
    {Constants::Alerts::AlertTournaments, withoutParameters<AlertTournaments>},
    {Constants::Alerts::AlertFriends, withoutParameters<AlertFriends>},
    {Constants::Alerts::AlertClubDaubs, withoutParameters<AlertClubDaubs>},
    {Constants::Alerts::AlertClubBalls, withoutParameters<AlertClubBalls>},
    {Constants::Alerts::AlertMinigames, withoutParameters<AlertMinigames>},
    {Constants::Alerts::AlertWheelSpins, withoutParameters<AlertWheelSpins>},
    {Constants::Alerts::AlertMinigamesLimited,
     [](const List& parameters) -> AlertPtr {
         return std::make_shared<AlertMinigamesLimited>(Convert::integer32(parameters[0]).value_or(0));
     }},
};
}  // namespace

/*
 * Derives the server's time from the computer's clock and sets the world's clock by it. look moves
 * _latest on; lookBackTo sets the world's clock further back without touching _latest, so the next
 * look undoes it. keep writes _latest and _behindSince into one stored row, from which the
 * constructor takes them after a restart.
 */
#include "server/store/server_clock.hpp"

#include <algorithm>

#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "base/value/json.hpp"

namespace {
const StoredObjects::Name server{"server", "0"};
}  // namespace

ServerClock::ServerClock(StoredObjects& store) : _store(store), _lookedAt(Clock::current().realTime()) {
    Value kept = Json::read(store.row(server, "_clock", ""));
    _latest = kept.none() ? newestStamp() : kept["latest"].number();
    _behindSince = kept["behind_since"].number();
}

// Of a store from before the server kept its time: when any player was last heard of.
double ServerClock::newestStamp() {
    double newest = 0;
    for (const std::string& player : _store.owners("user", "_settled", ""))
        newest = std::max(newest, lastPostOf(player));
    return newest;
}

double ServerClock::lastPostOf(const std::string& player) {
    double last = 0;
    const Value stamps = Json::read(_store.row({"user", player}, "_settled", ""));
    if (!stamps.ifMap()) return last;
    for (auto& [feature, stamp] : *stamps.ifMap()) last = std::max(last, stamp.number());
    return last;
}

void ServerClock::look() {
    constexpr double aLittle = 1;  // by which computers put themselves right every now and then: time waits for them
    Clock& clock = Clock::current();
    double computer = clock.deviceUtc(), running = clock.realTime();
    // With _latest at 1000, a computer at 999.5 is close enough: _latest stays 1000 until the
    // computer has passed it.
    if (computer >= _latest - aLittle) {
        _behindSince = 0;
        _latest = std::max(computer, _latest);
    } else {
        // Time goes on by what has run since the last look, which is why _lookedAt must be renewed
        // each time.
        _latest = believes(computer) ? computer : _latest + std::max(0.0, running - _lookedAt);
    }
    _lookedAt = running;
    clock.setUtc(_latest);
}

void ServerClock::lookBackTo(double sent, int64_t player, double longestWay) {
    look();
    double lastPost = lastPostOf(std::to_string(player));
    if (lastPost == 0) return;  // before he came, he has asked for nothing
    // With _latest 1000, a longest way of 60, a post sent at 900 and the last one at 930, the
    // clock is set to 940.
    Clock::current().setUtc(std::min(_latest, std::max({sent, _latest - longestWay, lastPost})));
}

bool ServerClock::believes(double computer) {
    constexpr double beforeThisGame = 1'700'000'000, aDay = 86400;
    if (computer < beforeThisGame) return false;
    // A clock set back further still starts the day anew. One first seen behind at 1,800,000,000
    // is believed from 1,800,086,400 on.
    if (_behindSince == 0 || computer < _behindSince) {
        _behindSince = computer;
        Log::warning("the computer's clock was set back. If it stays so for a day, the game's time follows it");
    }
    if (computer < _behindSince + aDay) return false;
    _behindSince = 0;
    return true;
}

void ServerClock::keep() {
    _store.save(server, {"_clock", "", Json::write(Map{{"latest", _latest}, {"behind_since", _behindSince}})});
}

#pragma once

#include "server/store/stored_objects.hpp"

// The server's time never runs backwards, since all that is stored relies on it. While the computer's clock is behind
// the last moment that was stored, as after an empty battery, time goes on from there. Only one that has stayed behind
// for a day is believed; what is stored in the future is then put right when its player comes: see
// comeBackFromTheFuture.
class ServerClock {
public:
    explicit ServerClock(StoredObjects& store);

    // Sets the world's clock, by which the server does everything. To be called before anything is done.
    void look();
    // The same, but as it was when a player's game sent what has only now arrived: whoever was in time is not late. By
    // no more than the longest way, in seconds, and never to before his last post; not at all for his first one. What
    // others do meanwhile does not make him late.
    void lookBackTo(double sent, int64_t player, double longestWay);
    // The moment itself, also meanwhile: what was bought for an hour lasts for one from now.
    int64_t latest() const { return static_cast<int64_t>(_latest); }
    // With each post a player's settlings are stamped.
    double lastPostOf(const std::string& player);
    // To be called with whatever is stored.
    void keep();

private:
    double newestStamp();
    bool believes(double computer);

    StoredObjects& _store;
    double _latest = 0, _lookedAt = 0;  // the latter by the computer's running time
    double _behindSince = 0;            // by its clock; 0 while it is right
};

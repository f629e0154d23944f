/*
 * Keeps a local twin of the player's server rows and measures the gap between them. Resetting a
 * key copies the server's amount to the twin and starts two listeners, which remember the amount
 * before and after each server update. Adding changes the twin alone, so the shown amount can move
 * at its own time.
 */
#include "sync/local/followed_rows.hpp"

#include "data/live/row_set.hpp"
#include "data/user/my_rows.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"

namespace {
// None, with a line in the log, when the player has no such set.
TabulonRowPtr rowOfPlayer(const Text& rowsetName, const Text& key) {
    TabulonRowSet* rows = Game::MyRows(rowsetName);
    return rows ? rows->getOrCreateKey(key) : nullptr;
}
}  // namespace

Text FollowedRows::getLocalRowsetName(std::string_view rowsetName) {
    return std::string(LocalRowsetPrepend) + std::string(rowsetName);
}

TabulonRowPtr FollowedRows::serverRow(const Text& key) const {
    return rowOfPlayer(_rowsetKey, key);
}
TabulonRowPtr FollowedRows::localRow(const Text& key) const {
    return rowOfPlayer(getLocalRowsetName(_rowsetKey), key);
}

void FollowedRows::follow(const Text& key) {
    if (!_rows.contains(key.string())) reset(key);
}

void FollowedRows::unfollow(const Text& key) {
    if (!_rows.contains(key.string())) return;
    // The twin is set right a last time before the listeners go, so it does not keep an old
    // amount.
    reset(key);
    _rows.erase(key.string());
}

void FollowedRows::reset(const Text& key) {
    TabulonRowPtr twin = localRow(key), row = twin ? serverRow(key) : nullptr;
    if (!row) return;

    Followed& followed = _rows[key.string()];
    followed.serverCount = followed.beforeServerValue = row->getInt("amount");
    // Both listeners hold a reference into the map. Its nodes stay where they are until erased,
    // and the connections lie in the same node and end with it.
    followed.after =
        row->onUpdate.add([&followed](TabulonRow* changed) { followed.serverCount = changed->getInt("amount"); });
    // With 10 at the reset and an update to 15, this keeps 10 and the other listener then stores
    // 15: the latest change is 5. A further update to 18 makes it 3.
    followed.before =
        row->onBeforeUpdate.add([&followed](TabulonRow*) { followed.beforeServerValue = followed.serverCount; });
    twin->set("amount", row->getInt("amount"));
}

void FollowedRows::resetAll() {
    // The keys are all present already, so reset() does not add to the map under the loop.
    for (auto& [key, followed] : _rows) reset(key);
}

void FollowedRows::add(const Text& key, int32_t amount) const {
    // Summed in 64 bits, so the addition itself cannot overflow.
    if (TabulonRowPtr twin = localRow(key)) twin->set("amount", int64_t{twin->getInt("amount")} + amount);
}

int32_t FollowedRows::delta(const Text& key, bool useLastLocalValue) const {
    TabulonRowPtr twin = localRow(key), row = twin ? serverRow(key) : nullptr;
    if (!row) return 0;
    if (!useLastLocalValue) return twin->getInt("amount") - row->getInt("amount");
    auto followed = _rows.find(key.string());
    // For a key that is not followed the base is 0, and the whole server amount counts as the
    // change.
    return row->getInt("amount") - (followed == _rows.end() ? 0 : followed->second.beforeServerValue);
}

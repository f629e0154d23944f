#include "data/device/tabulon_write.hpp"

#include "base/life/callback.hpp"
#include "common/game/deferred.hpp"
#include "common/game/session.hpp"
#include "data/live/authority.hpp"
#include "data/live/server_link.hpp"
#include "data/user/user.hpp"

namespace {
constexpr double secondsBeforeWriting = 120;
}

void TabulonWrite::becameDirty(TabulonRowSetPtr rowSet) {
    _dirtyRowSets.push_back(std::move(rowSet));
    scheduleFlush();
}

void TabulonWrite::scheduleFlush() {
    if (std::exchange(_scheduled, true)) return;
    Game::DelayedCallback(whileAlive(this, [this] { doScheduled(); }), secondsBeforeWriting);
}
void TabulonWrite::doScheduled() {
    _scheduled = false;
    flush();
}

void TabulonWrite::flush() {
    if (_dirtyRowSets.empty()) return;
    countSave();
    for (TabulonRowSetPtr& rowSet : std::exchange(_dirtyRowSets, {}))
        if (!rowSet->deviceAuthorityWrite()) becameDirty(rowSet);  // once more, later
    ServerLink* link = ServerLink::current();
    if (CloudSaveEnabled() && Game::Me() && link) link->cloudSave();
}

// Tells a newer state of the player's files from an older one.
void TabulonWrite::countSave() {
    User* player = Game::DeviceMe();
    TabulonRowPtr row = player ? player->defaultRow() : TabulonRowPtr();
    if (row) row->set("cloud_save_sequence", row->getInt("cloud_save_sequence") + 1);
}

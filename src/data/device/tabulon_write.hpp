#pragma once

#include <memory>
#include <string>
#include <vector>

#include "data/live/row_set.hpp"

// Writes an authority's changed row sets to their files: two minutes after the first change, and at once when the app
// goes into the background or ends. The server's authority has one as well, with nothing to do.
class TabulonWrite : public Tracked {
public:
    enum class CloudSave { Enabled, Disabled };

    void becameDirty(TabulonRowSetPtr rowSet);
    void flush();

    static bool CloudSaveEnabled();

private:
    void scheduleFlush();
    void doScheduled();
    void countSave();

    std::vector<TabulonRowSetPtr> _dirtyRowSets;
    bool _scheduled = false;
};

namespace Config {
// Whether the game server keeps a copy of what is kept on the device.
inline constexpr TabulonWrite::CloudSave CloudSave = TabulonWrite::CloudSave::Disabled;
}  // namespace Config
inline bool TabulonWrite::CloudSaveEnabled() {
    return Config::CloudSave == CloudSave::Enabled;
}

#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/value/value.hpp"

// What the device remembers between starts: whole numbers and texts by key, and with them the key to the player's
// account. So it stands twice: one file is written whole after each frame that has changed something, the other by
// `flush`. Where one is damaged the other heals it.
class Settings {
public:
    static Settings& current();

    Settings();
    ~Settings();

    // The stored one, or the other when there is none of that kind.
    int64_t integer(std::string_view key, int64_t otherwise = 0) const { return _entries[key].integer(otherwise); }
    std::string text(std::string_view key, std::string_view otherwise = {}) const {
        return std::string(_entries[key].text(otherwise));
    }
    bool has(std::string_view key) const { return _entries.has(key); }

    void set(std::string_view key, int64_t number) { put(key, number); }
    void set(std::string_view key, std::string_view text) { put(key, text); }
    void set(std::string_view key, const char* text) { put(key, text); }
    void remove(std::string_view key);
    void removeAll(std::string_view beginning = {});  // whose keys begin so

    // Writes what has changed, and waits for the disk: for what nobody could tell again, and for the moment before the
    // app may be ended.
    void flush();

    // False while nothing can be written, as on a full disk: the next start will not know what is new.
    bool lasts() const { return _lasts; }

    // An entry that is there when both files were damaged, or the account that opened the player's game is gone, until
    // whoever has told him removes it.
    static constexpr std::string_view lost = "settings_lost";

private:
    void put(std::string_view key, Value value);
    void changed();
    void write();

    Map _entries;
    bool _changed = false, _copyIsOld = false;  // since the last write that went well
    bool _willWrite = false, _lasts = true;
};

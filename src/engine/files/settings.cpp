#include "engine/files/settings.hpp"

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/value/json.hpp"
#include "engine/files/files.hpp"
#include "engine/files/sealed.hpp"
#include "engine/run/inbox.hpp"

namespace {
constexpr const char* settingsFiles[] = {"settings.json", "settings.copy.json"};
PerWorld<Settings> settings;

// Files of older versions of the game have no seal.
Value entriesIn(const std::string& file) {
    std::optional<std::string_view> json = Sealed::open(file);
    Value entries = json || file.starts_with('{') ? Json::read(json.value_or(file)) : Value();
    return entries.ifMap() ? entries : Value();
}

bool store(const char* name, const Map& entries, Disk disk) {
    return Files::persistent().write(name, Sealed::seal(Json::writePretty(entries)), disk);
}
}  // namespace

Settings& Settings::current() {
    return *settings;
}

Settings::Settings() {
    Folder& folder = Files::persistent();
    std::optional<std::string> files[2];
    int whole = 0, damaged = 0;
    for (int i = 0; i < 2; ++i) {
        files[i] = folder.read(settingsFiles[i]);
        if (!files[i]) continue;
        Value entries = entriesIn(*files[i]);
        if (!entries.ifMap()) {
            ++damaged;
            folder.setAside(settingsFiles[i]);
        } else if (++whole == 1) {
            _entries = *entries.ifMap();
        }
    }
    if (whole == 0 && damaged == 0) return;  // a new device
    if (whole == 0) {
        Log::error("All that this device knew is damaged, and with it the key to its player");
        _entries.set(lost, 1);
    }
    if (whole < 2) changed();
    _copyIsOld = files[0] != files[1];
}

Settings::~Settings() {
    flush();
}

void Settings::put(std::string_view key, Value value) {
    if (_entries[key] == value) return;
    _entries.set(key, std::move(value));
    changed();
}

void Settings::remove(std::string_view key) {
    if (_entries.remove(key)) changed();
}

void Settings::removeAll(std::string_view beginning) {
    Map others;
    for (auto& [key, value] : _entries)
        if (!key.view().starts_with(beginning)) others.set(key, value);
    _entries = others;
    changed();
}

void Settings::changed() {
    _changed = _copyIsOld = true;
    if (std::exchange(_willWrite, true)) return;
    Inbox::current()->post([] { current().write(); });
}

void Settings::write() {
    _willWrite = false;
    if (_changed) _changed = !(_lasts = store(settingsFiles[0], _entries, Disk::Spared));
}

void Settings::flush() {
    write();
    if (_copyIsOld) _copyIsOld = !store(settingsFiles[1], _entries, Disk::Sure);
}

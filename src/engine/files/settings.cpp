#include "engine/files/settings.hpp"

#include "base/life/world.hpp"
#include "base/value/json.hpp"
#include "engine/files/files.hpp"
#include "engine/run/inbox.hpp"

namespace {
constexpr const char* fileName = "settings.json";
PerWorld<Settings> settings;
}  // namespace

Settings& Settings::current() {
    return *settings;
}

Settings::Settings() {
    Value stored = Files::readJson(Files::persistent(), fileName);
    if (auto* map = stored.ifMap())
        _entries = *map;
    else
        Files::persistent().setAside(fileName);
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

void Settings::removeAll() {
    _entries.clear();
    changed();
}

void Settings::changed() {
    _changed = true;
    if (std::exchange(_willFlush, true)) return;
    Inbox::current()->post([] { current().flush(); });
}

void Settings::flush() {
    _willFlush = false;
    if (_changed) _changed = !Files::persistent().write(fileName, Json::writePretty(_entries));
}

#include "engine/sound/mixer.hpp"

#include <algorithm>
#include <cmath>

#include "base/log/log.hpp"

namespace {
float gainOf(double decibels) {
    if (!(decibels > -80)) return 0;
    return static_cast<float>(std::pow(10.0, std::min(decibels, 20.0) / 20));
}

template <class Items>
auto named(Items& items, std::string_view name) {
    return std::find_if(items.begin(), items.end(), [&](auto& item) { return item.name == name; });
}
}  // namespace

void Mixer::setUp(const Value& setup) {
    *this = {};
    if (const List* names = setup["groups"].ifList())
        for (const Value& name : *names) _groups.push_back({std::string(name.text())});

    if (const List* sets = setup["snapshots"].ifList())
        for (const Value& snapshots : *sets) {
            Set set;
            if (const Map* map = snapshots.ifMap())
                for (const auto& [name, levels] : *map) set.snapshots.push_back(readSnapshot(name.view(), levels));
            if (set.snapshots.empty()) continue;
            set.from = set.now = set.to = set.snapshots.front().gains;
            _sets.push_back(std::move(set));
        }

    if (const Map* numbers = setup["numbers"].ifMap())
        for (const auto& [name, dial] : *numbers) {
            bool isPitch = !dial["pitch"].none();
            _numbers.push_back({std::string(name.view()), isPitch, indices(dial[isPitch ? "pitch" : "level"]),
                                dial["is"].number(isPitch ? 1 : 0)});
        }
    mix();
}

bool Mixer::transitionTo(std::string_view snapshot, double seconds) {
    for (Set& set : _sets) {
        auto found = named(set.snapshots, snapshot);
        if (found == set.snapshots.end()) continue;
        set.from = set.now;
        set.to = found->gains;
        set.passed = 0;
        set.duration = std::max(seconds, 0.0);
        if (set.duration == 0) {
            set.now = set.to;
            mix();
        }
        return true;
    }
    Log::error("The mixer has no snapshot " + std::string(snapshot));
    return false;
}

bool Mixer::setNumber(std::string_view name, double value) {
    auto found = named(_numbers, name);
    if (found == _numbers.end() || !std::isfinite(value)) {
        Log::error("The mixer cannot set " + std::string(name));
        return false;
    }
    found->value = value;
    mix();
    return true;
}

double Mixer::number(std::string_view name) const {
    auto found = named(_numbers, name);
    return found == _numbers.end() ? 0 : found->value;
}

float Mixer::gain(std::string_view group) const {
    const Group* found = find(group);
    return found ? found->gain : 1;
}

float Mixer::pitch(std::string_view group) const {
    const Group* found = find(group);
    return found ? found->pitch : 1;
}

void Mixer::update(double seconds) {
    for (Set& set : _sets) {
        if (set.passed >= set.duration) continue;
        set.passed += seconds;
        auto part = static_cast<float>(std::min(set.passed / set.duration, 1.0));
        for (size_t i = 0; i < set.now.size(); ++i) set.now[i] = std::lerp(set.from[i], set.to[i], part);
    }
    mix();
}

void Mixer::mix() {
    for (size_t i = 0; i < _groups.size(); ++i) {
        _groups[i].gain = _groups[i].pitch = 1;
        for (const Set& set : _sets) _groups[i].gain *= set.now[i];
    }
    for (const Number& number : _numbers)
        for (size_t i : number.groups) {
            if (number.isPitch)
                _groups[i].pitch *= static_cast<float>(number.value);
            else
                _groups[i].gain *= gainOf(number.value);
        }
}

const Mixer::Group* Mixer::find(std::string_view name) const {
    auto found = named(_groups, name);
    return found == _groups.end() ? nullptr : &*found;
}

std::vector<size_t> Mixer::indices(const Value& names) const {
    std::vector<size_t> found;
    if (const List* list = names.ifList())
        for (const Value& name : *list) {
            if (const Group* group = find(name.text()))
                found.push_back(static_cast<size_t>(group - _groups.data()));
            else
                Log::error("The mixer has no group " + std::string(name.text()));
        }
    return found;
}

Mixer::Snapshot Mixer::readSnapshot(std::string_view name, const Value& levels) const {
    Snapshot snapshot{std::string(name), Gains(_groups.size(), 1)};
    if (const Map* map = levels.ifMap())
        for (const auto& [group, level] : *map)
            for (size_t i : indices(List{group})) snapshot.gains[i] = gainOf(level.number());
    return snapshot;
}

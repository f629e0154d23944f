#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/value/value.hpp"

// Says how loud and how high each group of sources is heard. Snapshots are named mixes; they come in sets that blend
// independently, so that music can fade out while a voice lowers it. Numbers are dials that the game turns by name.
// The set-up is data; levels are in decibels, and -80 is silence:
//
//   { "groups": ["music", "voices"],
//     "snapshots": [{ "Base": {}, "VoicesCalled": { "music": -6 } }],          the first of each set is where it starts
//     "numbers": { "MusicVolume": { "level": ["music"], "is": 0 }, "MusicPitch": { "pitch": ["music"], "is": 1 } } }
class Mixer {
public:
    void setUp(const Value& setup);

    // Moves the set that has this snapshot, from where it is now. False without such a snapshot.
    bool transitionTo(std::string_view snapshot, double seconds);

    bool setNumber(std::string_view name, double value);  // false without such a number
    double number(std::string_view name) const;           // 0 without such a number

    bool hasGroup(std::string_view name) const { return find(name) != nullptr; }
    float gain(std::string_view group) const;   // 1 is the level of the recording
    float pitch(std::string_view group) const;  // 1 is the pitch of the recording

    void update(double seconds);

private:
    struct Group {
        std::string name;
        float gain = 1, pitch = 1;
    };
    using Gains = std::vector<float>;  // one for each group
    struct Snapshot {
        std::string name;
        Gains gains;
    };
    struct Set {
        std::vector<Snapshot> snapshots;
        Gains from, now, to;
        double passed = 0, duration = 0;
    };
    struct Number {
        std::string name;
        bool isPitch;
        std::vector<size_t> groups;
        double value;
    };

    const Group* find(std::string_view name) const;
    std::vector<size_t> indices(const Value& names) const;
    Snapshot readSnapshot(std::string_view name, const Value& levels) const;
    void mix();

    std::vector<Group> _groups;
    std::vector<Set> _sets;
    std::vector<Number> _numbers;
};

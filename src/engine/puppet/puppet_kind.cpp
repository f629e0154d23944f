#include "engine/puppet/puppet_kind.hpp"

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "engine/files/files.hpp"

namespace {
using Channel = PuppetKind::Channel;
struct Kinds {
    std::unordered_map<std::string, std::shared_ptr<const PuppetKind>> known;
};
PerWorld<Kinds> kinds;

double number(const Value& value) {
    return registry::readNumber(value);
}
Vec2 point(const Value& value) {
    return {static_cast<float>(number(value[0])), static_cast<float>(number(value[1]))};
}
const Map& map(const Value& value, std::string_view what) {
    if (const Map* found = value.ifMap()) return *found;
    throw GameError(std::string(what) + " must be a map");
}

void readRig(const Value& rig, PuppetKind& kind) {
    kind.size = point(rig["size"]);
    auto upright = [&](Vec2 fromTop) { return Vec2{fromTop.x, kind.size.y - fromTop.y}; };
    if (rig["joints"].ifList())
        for (const Value& joint : *rig["joints"].ifList()) {
            int parent = static_cast<int>(joint["parent"].integer(-1));
            if (parent >= static_cast<int>(kind.joints.size())) throw GameError("a joint stands before its parent");
            kind.joints.push_back({joint["name"].text(), parent, upright(point(joint["pivot"]))});
        }
    if (rig["parts"].ifList())
        for (const Value& part : *rig["parts"].ifList()) {
            auto joint = static_cast<size_t>(part["joint"].integer(-1));
            if (joint >= kind.joints.size()) throw GameError("a part without joint");
            kind.parts.push_back({static_cast<int>(joint), Sprite::find(part["picture"].text())});
        }
    if (kind.joints.empty() || !(kind.size.x > 0 && kind.size.y > 0)) throw GameError("the rig is empty");
}

// Smooth through all keys. A line that ends as it begins goes on smoothly when the clip loops; others rest at both
// ends.
Curve line(std::vector<Curve::Key> keys, double length) {
    if (keys.empty()) return {};
    if (keys.front().time > 0) keys.insert(keys.begin(), {0, keys.front().value});
    if (keys.back().time < length) keys.push_back({length, keys.back().value});
    size_t count = keys.size();
    bool round = count > 2 && keys.front().value == keys.back().value;
    std::vector<Curve::Key> around = keys;
    Curve::Key before = keys.front(), after = keys.back();
    before.time -= 1, after.time += 1;
    if (round) {
        before = {keys[count - 2].time - length, keys[count - 2].value};
        after = {keys[1].time + length, keys[1].value};
    }
    around.insert(around.begin(), before);
    around.push_back(after);
    std::vector<Curve::Key> smooth = Curve::smooth(std::move(around)).keys();
    return Curve({smooth.begin() + 1, smooth.end() - 1});
}

// At a sharp key the line breaks, as a jump does where it leaves and meets the ground.
void sharpen(std::vector<Curve::Key>& keys, double time) {
    for (size_t i = 0; i < keys.size(); ++i) {
        if (keys[i].time != time) continue;
        if (i > 0) keys[i].in = (keys[i].value - keys[i - 1].value) / (time - keys[i - 1].time);
        if (i + 1 < keys.size()) keys[i].out = (keys[i + 1].value - keys[i].value) / (keys[i + 1].time - time);
    }
}

void addTrack(PuppetKind::Clip& clip, int joint, Channel channel, const List& keys, size_t part) {
    std::vector<Curve::Key> made;
    for (const Value& key : keys) made.push_back({number(key[0]), number(key[part])});
    made = line(std::move(made), clip.length).keys();
    for (const Value& key : keys)
        if (const List* parts = key.ifList(); parts && (*parts)[parts->size() - 1].text() == "sharp")
            sharpen(made, number(key[0]));
    clip.tracks.push_back({joint, channel, Curve(std::move(made))});
}

void addSwitch(PuppetKind::Clip& clip, int joint, const List& keys) {
    std::vector<Curve::Key> made;
    for (const Value& key : keys) made.push_back({number(key[0]), key[1].flag() ? 1.0 : 0.0, 0, HUGE_VAL});
    clip.tracks.push_back({joint, Channel::Alpha, Curve(std::move(made))});
}

void addSwaps(const PuppetKind& kind, PuppetKind::Clip& clip, int joint, const List& keys) {
    auto part = std::find_if(kind.parts.begin(), kind.parts.end(), [&](auto& one) { return one.joint == joint; });
    if (part == kind.parts.end()) throw GameError("nothing is drawn at this joint");
    for (const Value& key : keys)
        clip.swaps.push_back(
            {static_cast<int>(part - kind.parts.begin()), number(key[0]), Sprite::find(key[1].text())});
}

void readTracks(const PuppetKind& kind, PuppetKind::Clip& clip, int joint, const Map& channels) {
    for (auto& [name, value] : channels) {
        const List* keys = value.ifList();
        if (!keys) throw GameError("\"" + name.string() + "\" must be a list of keys");
        if (name == "turn")
            addTrack(clip, joint, Channel::Turn, *keys, 1);
        else if (name == "alpha")
            addTrack(clip, joint, Channel::Alpha, *keys, 1);
        else if (name == "move" || name == "scale") {
            addTrack(clip, joint, name == "move" ? Channel::MoveX : Channel::ScaleX, *keys, 1);
            addTrack(clip, joint, name == "move" ? Channel::MoveY : Channel::ScaleY, *keys, 2);
        } else if (name == "shown")
            addSwitch(clip, joint, *keys);
        else if (name == "picture")
            addSwaps(kind, clip, joint, *keys);
        else
            throw GameError("there is no track \"" + name.string() + "\"");
    }
}

void readClip(const PuppetKind& kind, PuppetKind::Clip& clip, const Map& json) {
    clip.length = std::max(0.0, number(json["length"]));
    clip.mix = json["mix"].number(clip.mix);
    if (!json["joints"].none())
        for (auto& [jointName, channels] : map(json["joints"], "joints")) {
            int joint = kind.joint(jointName);
            if (joint < 0) throw GameError("there is no joint \"" + jointName.string() + "\"");
            readTracks(kind, clip, joint, map(channels, jointName));
        }
    if (const List* events = json["events"].ifList())
        for (const Value& event : *events) clip.events.push_back({number(event[0]), event[1].text()});
    auto earlier = [](auto& a, auto& b) { return a.time < b.time; };
    std::stable_sort(clip.events.begin(), clip.events.end(), earlier);
    std::stable_sort(clip.swaps.begin(), clip.swaps.end(), earlier);
}

void readClips(const Value& json, PuppetKind& kind) {
    double mix = json["mix"].number(0.2);
    if (json["blinks"].ifList()) {
        kind.blinkLeast = number(json["blinks"][0]);
        kind.blinkMost = std::max(kind.blinkLeast, number(json["blinks"][1]));
    }
    if (!json["soft"].none())
        for (auto& [name, amount] : map(json["soft"], "soft")) {
            int joint = kind.joint(name);
            if (joint < 0) throw GameError("there is no joint \"" + name.string() + "\"");
            kind.soft.push_back({joint, static_cast<float>(number(amount))});
        }
    if (!json["clips"].none())
        for (auto& [name, value] : map(json["clips"], "clips")) {
            PuppetKind::Clip clip{.name = name, .mix = mix};
            // One that does not read is left out; the others still play.
            std::string where = "clip \"" + name.string() + "\"";
            // A name in place of a clip: the same one under another name.
            const Value& written = value.ifText() ? json["clips"][value.text()] : value;
            if (guard(where.c_str(), [&] { readClip(kind, clip, map(written, "a clip")); }))
                kind.clips.push_back(std::move(clip));
        }
}
}  // namespace

void PuppetKind::Clip::apply(double time, std::vector<JointPose>& pose) const {
    for (const Track& track : tracks) {
        JointPose& joint = pose[static_cast<size_t>(track.joint)];
        auto value = static_cast<float>(track.line.at(time));
        switch (track.channel) {
            case Channel::MoveX:
                joint.move.x += value;
                break;
            case Channel::MoveY:
                joint.move.y += value;
                break;
            case Channel::Turn:
                joint.turn += value;
                break;
            case Channel::ScaleX:
                joint.scale.x *= value;
                break;
            case Channel::ScaleY:
                joint.scale.y *= value;
                break;
            case Channel::Alpha:
                joint.alpha *= value;
                break;
        }
    }
}

std::shared_ptr<const PuppetKind> PuppetKind::read(const Value& rig, const Value& clips) {
    auto kind = std::make_shared<PuppetKind>();
    readRig(rig, *kind);
    if (!clips.none()) readClips(clips, *kind);
    if (!kind->clip("empty")) kind->clips.push_back({.name = "empty"});
    return kind;
}

std::shared_ptr<const PuppetKind> PuppetKind::find(std::string_view name) {
    auto [entry, unknown] = kinds->known.try_emplace(std::string(name));
    if (!unknown) return entry->second;
    std::string path = "puppets/" + std::string(name);
    Value rig = Files::readJson(Files::resources(), path + ".rig.json");
    if (rig.none()) {
        Log::error("There is no puppet \"" + std::string(name) + "\"");
        return nullptr;
    }
    add(name, rig, Files::readJson(Files::resources(), path + ".json"));
    return entry->second;
}

void PuppetKind::add(std::string_view name, const Value& rig, const Value& clips) {
    std::string where = "puppet \"" + std::string(name) + "\"";
    const Text* like = clips["like"].ifText();
    Value moves = like ? Files::readJson(Files::resources(), "puppets/" + like->string() + ".json") : clips;
    guard(where.c_str(), [&] { kinds->known[std::string(name)] = read(rig, moves); });
}

int PuppetKind::joint(std::string_view name) const {
    for (size_t i = 0; i < joints.size(); ++i)
        if (joints[i].name == name) return static_cast<int>(i);
    return -1;
}

const PuppetKind::Clip* PuppetKind::clip(std::string_view name) const {
    for (const Clip& clip : clips)
        if (clip.name == name) return &clip;
    return nullptr;
}

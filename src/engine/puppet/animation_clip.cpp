#include "engine/puppet/animation_clip.hpp"

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "engine/files/files.hpp"

namespace {
struct Clips {
    std::unordered_map<std::string, AnimationClipPtr> known;
};
PerWorld<Clips> clips;
}  // namespace

AnimationClipPtr AnimationClip::read(std::string_view name, const Value& json) {
    auto clip = std::make_shared<AnimationClip>();
    clip->name = name;
    clip->length = std::max(0.0, registry::readNumber(json["length"]));
    clip->loops = json["loops"].flag();
    if (const Map* tracks = json["tracks"].ifMap())
        for (auto& [object, properties] : *tracks)
            if (const Map* lines = properties.ifMap())
                for (auto& [property, line] : *lines)
                    clip->tracks.push_back({object.string(), property.string(), Curve::read(line)});
    if (const List* calls = json["calls"].ifList())
        for (const Value& call : *calls) {
            List arguments;
            if (!call[2].none()) arguments.add(call[2]);
            clip->calls.push_back({registry::readNumber(call[0]), std::string(call[1].text()), arguments});
        }
    std::stable_sort(clip->calls.begin(), clip->calls.end(), [](auto& a, auto& b) { return a.time < b.time; });
    return clip;
}

AnimationClipPtr AnimationClip::find(std::string_view name) {
    auto [entry, unknown] = clips->known.try_emplace(std::string(name));
    if (!unknown) return entry->second;
    Value json = Files::readJson(Files::resources(), "animations/" + std::string(name) + ".json");
    std::string where = "animation \"" + std::string(name) + "\"";
    if (json.none())
        Log::error("There is no " + where);
    else
        guard(where.c_str(), [&, &clip = entry->second] { clip = read(name, json); });
    return entry->second;
}

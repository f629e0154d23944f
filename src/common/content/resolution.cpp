#include "common/content/resolution.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "common/content/pictures.hpp"
#include "common/settings/settings.hpp"

namespace {
// A picture's name is the end of a text or the last part of ["pack","name"].
std::string_view withoutBracket(std::string_view source) {
    return source.starts_with('[') && source.ends_with("\"]") ? source.substr(0, source.size() - 2) : source;
}

SpritePtr variant(std::string_view source, std::string_view tag, const Value& other) {
    return Helpers::CreatePicture(Text(Strings::replace(source, tag, Convert::text(other))));
}

SpritePtr closest(std::string_view source, std::string_view tag, const List& tags, Vec2 slotSize) {
    bool byHeight = slotSize.y <= slotSize.x;
    float size = std::min(slotSize.x, slotSize.y), least = std::numeric_limits<float>::infinity();
    SpritePtr best;
    for (const Value& other : tags) {
        SpritePtr picture = variant(source, tag, other);
        if (!picture) continue;
        float away = std::abs(size - (byHeight ? picture->size.y : picture->size.x));
        if (away >= least) continue;
        least = away;
        best = picture;
    }
    return best;
}

SpritePtr firstOf(std::string_view source, std::string_view tag, const List& tags) {
    for (const Value& other : tags)
        if (SpritePtr picture = variant(source, tag, other)) return picture;
    return nullptr;
}

// {"range": [least, most], "resolutionTags": ["_lg", "_sm"]}. A least size of -2 asks for the closest one, a greatest
// of -1 is no limit.
SpritePtr pick(const Value& entry, std::string_view source, std::string_view tag, Vec2 slotSize) {
    const List* tags = entry["resolutionTags"].ifList();
    if (!tags) return nullptr;
    double from = Convert::number(entry["range"][0]).value_or(0), to = Convert::number(entry["range"][1]).value_or(-1);
    bool numbered = tag.back() >= '0' && tag.back() <= '9';
    if (from == -2 && !numbered) return closest(source, tag, *tags, slotSize);
    double size = std::min(slotSize.x, slotSize.y);
    return size < from || (to != -1 && size > to) ? nullptr : firstOf(source, tag, *tags);
}
}  // namespace

std::optional<std::string> Resolution::tagOf(std::string_view source) {
    std::string_view name = withoutBracket(source);
    if (name.size() <= 4) return {};
    std::string_view tag = name.substr(name.size() - 4);
    if (!tag.starts_with('_')) tag.remove_prefix(1);
    std::vector<Text> known = Helpers::settingListString("global_resolution_list");
    if (std::find(known.begin(), known.end(), tag) == known.end()) return {};
    return std::string(tag);
}

SpritePtr Resolution::best(std::string_view source, std::string_view tag, Vec2 slotSize) {
    SpritePtr best;
    if (std::optional<List> entries = Helpers::settingList("sprite_resolutions"))
        for (const Value& entry : *entries)
            if (SpritePtr picture = pick(entry, source, tag, slotSize)) best = picture;
    return best ? best : Helpers::CreatePicture(Text(source));
}

#include "engine/particles/emitter.hpp"

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "engine/files/files.hpp"

namespace {
struct Effects {
    std::unordered_map<std::string, std::shared_ptr<const Effect>> known;
};
PerWorld<Effects> effects;

float number(const Value& value) {
    return static_cast<float>(registry::readNumber(value));
}
Vec2 point(const Value& value) {
    return {number(value[0]), number(value[1])};
}
Span span(const Value& value) {
    return value.ifList() ? Span(number(value[0]), number(value[1])) : Span(number(value));
}
Colour colour(const Value& value) {
    if (auto parsed = Colour::parse(value.text())) return *parsed;
    registry::wrongKind("a colour", value);
}

// One thing or a list of them.
template <class Add>
void each(const Value& value, Add add) {
    if (const List* list = value.ifList())
        for (const Value& item : *list) add(item);
    else
        add(value);
}

void readColourLine(const Value& value, Emitter::Line<Colour>& line) {
    const List* keys = value.ifList();
    if (!keys || keys->empty()) registry::wrongKind("a list of [time, colour]", value);
    size_t next = 0;
    for (size_t i = 0; i < line.size(); ++i) {
        float time = static_cast<float>(i) / static_cast<float>(line.size() - 1);
        while (next < keys->size() && number((*keys)[next][0]) < time) ++next;
        const Value &a = (*keys)[next > 0 ? next - 1 : 0], &b = (*keys)[std::min(next, keys->size() - 1)];
        float from = number(a[0]), to = number(b[0]);
        line[i] = mix(colour(a[1]), colour(b[1]), to > from ? std::clamp((time - from) / (to - from), 0.f, 1.f) : 1);
    }
}

void setLine(Emitter::Line<float>& line, const Curve& curve) {
    for (size_t i = 0; i < line.size(); ++i)
        line[i] = static_cast<float>(curve.at(static_cast<double>(i) / static_cast<double>(line.size() - 1)));
}

struct Setting {
    const char* name;
    void (*read)(Emitter& emitter, const Value& value);
};
const Setting settings[] = {
    {"picture",
     [](Emitter& e, const Value& v) { each(v, [&](auto& one) { e.pictures.push_back(Sprite::find(one.text())); }); }},
    {"colour", [](Emitter& e, const Value& v) { each(v, [&](auto& one) { e.colours.push_back(colour(one)); }); }},
    {"burst", [](Emitter& e, const Value& v) { e.burst = static_cast<int>(registry::readInteger(v, 0, 10000)); }},
    {"rate", [](Emitter& e, const Value& v) { e.rate = std::clamp(number(v), 0.f, 10000.f); }},
    {"seconds", [](Emitter& e, const Value& v) { e.seconds = number(v); }},
    {"loops", [](Emitter& e, const Value& v) { e.loops = registry::readFlag(v); }},
    {"delay", [](Emitter& e, const Value& v) { e.delay = number(v); }},
    {"underway", [](Emitter& e, const Value& v) { e.underway = registry::readFlag(v); }},
    {"life", [](Emitter& e, const Value& v) { e.life = span(v); }},
    {"speed", [](Emitter& e, const Value& v) { e.speed = span(v); }},
    {"direction", [](Emitter& e, const Value& v) { e.direction = span(v); }},
    {"outward", [](Emitter& e, const Value& v) { e.outward = registry::readFlag(v), e.direction = {}; }},
    {"size", [](Emitter& e, const Value& v) { e.size = span(v); }},
    {"turn", [](Emitter& e, const Value& v) { e.turn = span(v); }},
    {"spin", [](Emitter& e, const Value& v) { e.spin = span(v); }},
    {"flutter", [](Emitter& e, const Value& v) { e.flutter = span(v); }},
    {"gravity", [](Emitter& e, const Value& v) { e.gravity = v.ifList() ? point(v) : Vec2{0, -number(v)}; }},
    {"drag", [](Emitter& e, const Value& v) { e.drag = number(v); }},
    {"sway", [](Emitter& e, const Value& v) { e.sway = number(v[0]), e.swayTime = std::max(0.1f, number(v[1])); }},
    {"light", [](Emitter& e, const Value& v) { e.light = number(v); }},
    {"at", [](Emitter& e, const Value& v) { e.at = point(v); }},
    {"radius", [](Emitter& e, const Value& v) { e.radius = number(v); }},
    {"thickness", [](Emitter& e, const Value& v) { e.thickness = number(v); }},
    {"box", [](Emitter& e, const Value& v) { e.box = point(v); }},
    {"fillsObject", [](Emitter& e, const Value& v) { e.fillsObject = registry::readFlag(v); }},
    {"sizeOverLife", [](Emitter& e, const Value& v) { e.setSizeLine(Curve::read(v)); }},
    {"alphaOverLife", [](Emitter& e, const Value& v) { e.setAlphaLine(Curve::read(v)); }},
    {"colourOverLife", [](Emitter& e, const Value& v) { readColourLine(v, e.colourLine); }},
};
}  // namespace

Emitter::Emitter() {
    sizeLine.fill(1);
    alphaLine.fill(1);
    colourLine.fill(Colour::white);
}
void Emitter::setSizeLine(const Curve& curve) {
    setLine(sizeLine, curve);
}
void Emitter::setAlphaLine(const Curve& curve) {
    setLine(alphaLine, curve);
}

Emitter Emitter::read(const Value& json) {
    const Map* map = json.ifMap();
    if (!map) registry::wrongKind("an emitter", json);
    Emitter emitter;
    for (auto& [name, value] : *map) {
        auto setting = std::find_if(std::begin(settings), std::end(settings),
                                    [&key = name](auto& one) { return key == one.name; });
        if (setting == std::end(settings)) throw GameError("there is no \"" + name.string() + "\" in an emitter");
        setting->read(emitter, value);
    }
    return emitter;
}

std::shared_ptr<const Effect> findEffect(std::string_view name) {
    auto [entry, unknown] = effects->known.try_emplace(std::string(name));
    if (!unknown) return entry->second;
    Value json = Files::readJson(Files::resources(), "particles/" + std::string(name) + ".json");
    if (json.none()) {
        Log::error("There is no effect \"" + std::string(name) + "\"");
        return nullptr;
    }
    auto effect = std::make_shared<Effect>();
    std::string where = "effect \"" + std::string(name) + "\"";
    guard(where.c_str(), [&] {
        each(json["layers"].none() ? json : json["layers"], [&](auto& one) { effect->push_back(Emitter::read(one)); });
    });
    return entry->second = effect;
}

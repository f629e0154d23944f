#include "engine/text/text_style.hpp"

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/registry/convert_geometry.hpp"
#include "base/value/json.hpp"
#include "engine/files/files.hpp"

template <>
const std::vector<Field> ConvertStruct<TextOutline>::fields{field("width", &TextOutline::width),
                                                            field("colour", &TextOutline::colour)};

namespace {
using Styles = std::unordered_map<Text, TextStyle>;
struct AllStyles {
    Styles styles, materials;
    bool read = false;
};
const PerWorld<AllStyles> all;

template <class T>
void readPart(const Map& map, const char* key, std::optional<T>& part) {
    if (const Value* value = map.find(std::string_view(key))) part = ConvertType<T>::read(*value, nullptr);
}

void readStyles(const Value& list, Styles& into) {
    if (!list.ifMap()) return;
    for (auto& [name, value] : *list.ifMap()) {
        const Map* map = value.ifMap();
        if (!map) continue;
        guard(("text style " + name.string()).c_str(), [&, &key = name] {
            TextStyle style;
            readPart(*map, "face", style.face);
            readPart(*map, "size", style.size);
            readPart(*map, "least", style.least);
            readPart(*map, "colour", style.colour);
            readPart(*map, "fill", style.fill);
            readPart(*map, "outlines", style.outlines);
            readPart(*map, "shadow", style.shadow);
            into[key] = std::move(style);
        });
    }
}

const TextStyle* findIn(const Styles& styles, std::string_view name, const char* what) {
    if (!std::exchange(all->read, true))
        if (auto file = Files::resources().read("text/styles.json")) TextStyle::addAll(Json::read(*file));
    auto found = styles.find(Text(name));
    if (found != styles.end()) return &found->second;
    Log::error("There is no " + std::string(what) + " \"" + std::string(name) + "\"");
    return nullptr;
}
}  // namespace

void TextStyle::addAll(const Value& file) {
    all->read = true;
    readStyles(file["styles"], all->styles);
    readStyles(file["materials"], all->materials);
}

const TextStyle* TextStyle::find(std::string_view name) {
    return findIn(all->styles, name, "text style");
}

const TextStyle* TextStyle::findMaterial(std::string_view name) {
    return findIn(all->materials, name, "text material");
}

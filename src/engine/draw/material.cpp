#include "engine/draw/material.hpp"

#include <unordered_map>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/registry/convert_geometry.hpp"
#include "engine/draw/sprite.hpp"
#include "engine/files/files.hpp"

namespace {
PerWorld<std::unordered_map<std::string, MaterialPtr>> materials;

MaterialPtr read(std::string_view path) {
    Value file = Files::readJson(Files::resources(), std::string(path) + ".json");
    const Map* json = file.ifMap();
    if (!json) {
        Log::error("no material " + std::string(path));
        return nullptr;
    }
    auto material = std::make_shared<Material>((*json)["shader"].text());
    if (const Map* parameters = (*json)["parameters"].ifMap())
        for (auto& [name, value] : *parameters) {
            if (const Text* text = value.ifText())
                material->setColour(name, Colour::parse(*text).value_or(Colour::white));
            else
                material->setNumber(name, static_cast<float>(value.number()));
        }
    if (const Text* texture = (*json)["texture"].ifText()) material->setTexture(Sprite::find(*texture)->texture);
    return material;
}
}  // namespace

MaterialPtr Material::find(std::string_view path) {
    auto [found, isNew] = materials->try_emplace(std::string(path));
    if (isNew) found->second = read(path);
    return found->second;
}

const Material::Parameter* Material::parameter(std::string_view name) const {
    for (auto& one : _parameters)
        if (one.name == name) return &one;
    return nullptr;
}
Material::Parameter& Material::made(std::string_view name) {
    ++_changes;
    if (auto* found = parameter(name)) return const_cast<Parameter&>(*found);
    return _parameters.emplace_back(Parameter{name, Colour::white});
}

bool Material::has(std::string_view name) const {
    return parameter(name) != nullptr;
}
float Material::number(std::string_view name) const {
    auto* found = parameter(name);
    return found ? found->value.r : 0;
}
void Material::setNumber(std::string_view name, float value) {
    made(name).value = {value, value, value, value};
}
Colour Material::colour(std::string_view name) const {
    auto* found = parameter(name);
    return found ? found->value : Colour::white;
}
void Material::setColour(std::string_view name, const Colour& colour) {
    made(name).value = colour;
}

void Material::setTexture(std::shared_ptr<Texture> texture) {
    _texture = std::move(texture);
    ++_changes;
}
void Material::setTiling(Vec2 tiling) {
    _tiling = tiling;
    ++_changes;
}
void Material::setOffset(Vec2 offset) {
    _offset = offset;
    ++_changes;
}

Look Material::look() const {
    Look look;
    bool covers = _shader.view().find("whiteStandard") != std::string_view::npos;
    for (auto& [name, value] : _parameters) {
        if (name == "_Color")
            (covers ? look.overlay : look.tint) = covers ? value.withAlpha(look.overlay.a) : value;
        else if (name == "_Alpha")
            (covers ? look.overlay : look.tint).a = value.r;
        else if (name == "_GreyscaleBlend" || name == "_EnableGrayScale")
            look.grey = std::max(look.grey, value.r);
        else if (name == "_FadeColor")
            look.overlay = value.withAlpha(look.overlay.a);
        else if (name == "_FadeAmount" || name == "_FlashAmount")
            look.overlay.a = value.r;
    }
    return look;
}

MaterialPtr ConvertType<MaterialPtr>::read(const Value& value, Resolver*) {
    if (auto* boxed = value.as<MaterialPtr>()) return *boxed;
    const Text* wanted = value.ifText();
    if (!wanted && !value.none()) registry::wrongKind("a material's name", value);
    return wanted && !wanted->empty() ? Material::find(*wanted) : nullptr;
}

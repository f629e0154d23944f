#pragma once

#include <concepts>
#include <functional>

#include "common/remote/device_copy.hpp"
#include "common/templates/template_source.hpp"
#include "data/types/read_as.hpp"
#include "engine/assets/picture.hpp"
#include "engine/draw/sprite.hpp"

// Pictures by the same sources as templates, and by web addresses.
namespace Helpers {
// At once, or none: when there is no such picture, or its pack is not loaded.
SpritePtr CreatePicture(const TemplateSource& source);
// As soon as it is there; never, when it cannot be had.
void CreatePicture(const TemplateSource& source, std::function<void(SpritePtr)> onCreated, DiskCache disk = {});

// The same under the name by which everything is made.
template <std::same_as<Sprite> T>
SpritePtr Create(const TemplateSource& source) {
    return CreatePicture(source);
}
template <std::same_as<Sprite> T>
void Create(const TemplateSource& source, std::function<void(SpritePtr)> onCreated) {
    CreatePicture(source, std::move(onCreated));
}

// The pixels of another size, such as a player's photo before it is sent.
Picture ResizeTexture(const Picture& src, int width, int height);

// What stands for a reward: the picture and the name that the data of its rule names, or else those of the row that it
// is about.
Text GetSprite(const Map& tokenData);
enum class Number { One, Many };
Text GetName(const Map& tokenData, Number number = Number::One);
}  // namespace Helpers

// For a row's getSprite<SpritePtr>("sprite").
template <>
struct ReadAs<SpritePtr> {
    static std::optional<SpritePtr> read(const Value& value) { return Helpers::CreatePicture(value); }
};

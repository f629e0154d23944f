#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "base/geometry/vec2.hpp"
#include "base/registry/convert_type.hpp"
#include "engine/draw/texture.hpp"

class Sprite;
using SpritePtr = std::shared_ptr<const Sprite>;

// A picture to draw: a part of an atlas page, found by its name ("ui/close"), or a whole texture made at run time.
// Measures are in units of the design; an atlas may hold more pixels than that.
class Sprite {
public:
    struct Borders {
        float left = 0, right = 0, top = 0, bottom = 0;
        bool any() const { return left > 0 || right > 0 || top > 0 || bottom > 0; }
    };

    // None for an empty name. An unknown one gives the placeholder, and a log line once.
    static SpritePtr find(std::string_view name);
    static bool exists(std::string_view name);
    // Those whose names begin with this folder, in their order.
    static std::vector<SpritePtr> findAll(std::string_view folder);
    static SpritePtr of(std::shared_ptr<Texture> texture);
    // A downloaded PNG or JPEG file; the placeholder when it is none.
    static SpritePtr decode(std::string_view file, std::string_view name);
    static SpritePtr placeholder();

    // The game's own atlas is read when first needed. A pack adds its own: its names then come first. Pages are read
    // when something on them is first drawn.
    using Reader = std::function<std::optional<std::string>(std::string_view file)>;
    static bool addAtlas(std::string_view index, Reader read);

    // A copy of the whole picture, its empty edges included: to be read or changed.
    Picture pixels() const;

    std::string name;  // empty for those made at run time
    std::shared_ptr<Texture> texture;
    Rect part;            // in the texture's pixels, from its upper left corner
    Vec2 size;            // of the whole picture, its empty edges included: lay out with this
    Rect drawn;           // what `part` covers of the whole, from the lower left corner
    Borders slice;        // that never stretch, for nine-sliced pictures
    bool tint = false;    // drawn in greys, to be multiplied with a colour
    bool opaque = false;  // nothing is seen through any pixel of `part`

    // What the renderer can leave out, in the texture's pixels.
    Rect solid;               // hides whatever lies behind it: the paper of a dialog, the cover of a book
    std::vector<Rect> inked;  // beside these it is clear; none when that is not worth a thought
};

template <>
struct ConvertType<SpritePtr> {
    static constexpr const char* name = "sprite";
    static SpritePtr read(const Value& value, Resolver* resolver);  // a name, or a boxed sprite
    static Value write(const SpritePtr& sprite) { return sprite ? Value::box(sprite) : Value(); }
};

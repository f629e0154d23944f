#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "base/geometry/vec2.hpp"
#include "base/registry/convert_type.hpp"
#include "engine/draw/paint/look.hpp"

class Texture;
class Material;
using MaterialPtr = std::shared_ptr<Material>;

// A way of drawing that several graphics share: a shader's name and its parameters, which can be changed by name while
// it is in use. Most parameters only add to a graphic's look:
//
//   _Color                            tint
//   _GreyscaleBlend, _EnableGrayScale grey, 0 to 1
//   _FadeColor, _FadeAmount           covering colour and its amount; _FlashAmount is the same in white
//   _Alpha                            opacity; for a shader that covers with _Color, the amount of that
//   _Scale                            how much the material's own texture cuts the picture by its opacity
//
// Other names are kept, and do nothing.
class Material {
public:
    // A file of the game such as materials/grey.json, by its path without the ending: {"shader": "…", "parameters":
    // {"_FadeAmount": 0, "_FadeColor": "#fff"}}. Everybody gets the same one. None, with a log line, when there is no
    // such file.
    static MaterialPtr find(std::string_view path);

    explicit Material(const Text& shader = {}) : _shader(shader) {}
    MaterialPtr copy() const { return std::make_shared<Material>(*this); }

    const Text& shader() const { return _shader; }

    bool has(std::string_view parameter) const;
    float number(std::string_view parameter) const;
    void setNumber(std::string_view parameter, float value);
    Colour colour(std::string_view parameter) const;
    void setColour(std::string_view parameter, const Colour& colour);

    const std::shared_ptr<Texture>& texture() const { return _texture; }
    void setTexture(std::shared_ptr<Texture> texture);
    Vec2 tiling() const { return _tiling; }
    void setTiling(Vec2 tiling);
    Vec2 offset() const { return _offset; }
    void setOffset(Vec2 offset);

    // For the painter.
    Look look() const;
    bool needsShader() const { return _texture != nullptr; }
    uint32_t changes() const { return _changes; }

private:
    struct Parameter {
        Text name;
        Colour value;  // a number is its first part
    };
    const Parameter* parameter(std::string_view name) const;
    Parameter& made(std::string_view name);

    Text _shader;
    std::vector<Parameter> _parameters;
    std::shared_ptr<Texture> _texture;
    Vec2 _tiling{1, 1}, _offset;
    uint32_t _changes = 1;
};

template <>
struct ConvertType<MaterialPtr> {
    static constexpr const char* name = "material";
    static MaterialPtr read(const Value& value, Resolver* resolver);  // a name, or a boxed material
    static Value write(const MaterialPtr& material) { return material ? Value::box(material) : Value(); }
};

#include "engine/draw/raw_image.hpp"

#include "base/log/log.hpp"
#include "base/registry/convert_geometry.hpp"
#include "engine/files/files.hpp"
#include "engine/scene/object.hpp"

template <>
struct ConvertType<std::shared_ptr<Texture>> {
    static constexpr const char* name = "texture";
    static std::shared_ptr<Texture> read(const Value& value, Resolver*) {
        if (auto* boxed = value.as<std::shared_ptr<Texture>>()) return *boxed;
        const Text* file = value.ifText();
        if (!file && !value.none()) registry::wrongKind("a picture file", value);
        if (!file || file->empty()) return nullptr;
        auto bytes = Files::resources().read(*file);
        if (!bytes) Log::error("no picture file " + file->string());
        Picture picture = Picture::unpack(bytes.value_or(""));
        if (picture.empty()) return nullptr;
        return std::make_shared<Texture>(std::move(picture), Texture::Wrap::Repeat);
    }
    static Value write(const std::shared_ptr<Texture>& texture) { return texture ? Value::box(texture) : Value(); }
};

const ClassInfo RawImage::info("RawImage", &Graphic::info, makes<RawImage>(),
                               {field("_texture", &RawImage::_texture), field("_part", &RawImage::_part)});

void RawImage::draw(Painter& painter) {
    if (!_texture) return painter.plain(object().rect(), Colour::white);
    auto width = static_cast<float>(_texture->width()), height = static_cast<float>(_texture->height());
    painter.picture(*_texture, object().rect(),
                    {_part.x * width, (1 - _part.endY()) * height, _part.width * width, _part.height * height});
}

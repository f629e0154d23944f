#include "engine/draw/sprite.hpp"

#include <cmath>
#include <unordered_map>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/value/json.hpp"
#include "engine/draw/on_its_way.hpp"
#include "engine/files/files.hpp"

namespace {
struct Atlases {
    std::unordered_map<std::string, SpritePtr> sprites;
    std::unordered_map<const Texture*, std::string> files;  // of all pages
    SpritePtr placeholder;
    bool complete = false;  // the game's own atlas has been read
};
PerWorld<Atlases> atlases;

float number(const Value& value, float otherwise = 0) {
    return static_cast<float>(value.number(otherwise));
}

Rect rect(const List& sides, size_t first) {
    return {number(sides[first]), number(sides[first + 1]), number(sides[first + 2]), number(sides[first + 3])};
}

// Empty while the file is still on its way. On any thread.
Picture readPage(const Sprite::Reader& read, Folder& game, const std::string& file) {
    const Picture blank(1, 1);
    std::optional<std::string> bytes = read(file);
    if (!bytes) {
        if (game.comes(file)) return {};
        Log::error("no picture file " + file);
        return blank;
    }
    Picture page = Picture::unpack(*bytes);
    if (!page.empty()) return page;
    return Picture::decode(*bytes, file).value_or(blank);
}

std::shared_ptr<Texture> page(const Map& json, const Sprite::Reader& read) {
    std::string file(json["file"].text());
    int width = static_cast<int>(json["width"].integer()), height = static_cast<int>(json["height"].integer());
    if (width < 1 || height < 1 || width > Texture::largest || height > Texture::largest) return nullptr;
    return std::make_shared<Texture>(width, height,
                                     [read, &game = Files::resources(), file] { return readPage(read, game, file); });
}

SpritePtr sprite(const Text& name, const Map& json, std::shared_ptr<Texture> texture) {
    auto made = std::make_shared<Sprite>();
    made->name = name.string();
    Rect page = Rect::at({}, {static_cast<float>(texture->width()), static_cast<float>(texture->height())});
    made->texture = std::move(texture);
    made->part = Rect{number(json["x"]), number(json["y"]), number(json["w"]), number(json["h"])}.common(page);
    float scale = std::clamp(number(json["scale"], 1), 0.01f, 16.f);
    Vec2 covered = made->part.size() / scale;
    const List* size = json["size"].ifList();
    made->size = size ? Vec2{number((*size)[0]), number((*size)[1])} : covered;
    const List* at = json["at"].ifList();
    Vec2 corner = at ? Vec2{number((*at)[0]), number((*at)[1])} : Vec2{};
    made->drawn = {corner.x, made->size.y - corner.y - covered.y, covered.x, covered.y};
    if (const List* slice = json["slice"].ifList())
        made->slice = {number((*slice)[0]), number((*slice)[1]), number((*slice)[2]), number((*slice)[3])};
    made->tint = json["tint"].flag();
    made->opaque = json["opaque"].flag();
    if (const List* solid = json["solid"].ifList()) made->solid = rect(*solid, 0);
    if (const List* inked = json["inked"].ifList())
        for (size_t i = 0; i + 3 < inked->size(); i += 4) made->inked.push_back(rect(*inked, i));
    return made;
}

Atlases& all() {
    Atlases& found = *atlases;
    if (!std::exchange(found.complete, true)) {
        auto read = [&game = Files::resources()](std::string_view file) { return game.read(file); };
        if (auto index = read("art/atlas.json")) Sprite::addAtlas(*index, read);
    }
    return found;
}
}  // namespace

bool Sprite::addAtlas(std::string_view index, Reader read) {
    Value file = Json::read(index);
    const Map* json = file.ifMap();
    const List* pages = json ? (*json)["pages"].ifList() : nullptr;
    const Map* pictures = json ? (*json)["pictures"].ifMap() : nullptr;
    if (!pages || !pictures) {
        Log::error("a picture atlas without pages or pictures");
        return false;
    }
    std::vector<std::shared_ptr<Texture>> textures;
    Atlases& known = all();
    for (const Value& one : *pages) {
        textures.push_back(one.ifMap() ? page(*one.ifMap(), read) : nullptr);
        if (textures.back()) known.files[textures.back().get()] = one["file"].text();
    }
    auto& sprites = known.sprites;
    sprites.reserve(sprites.size() + pictures->size());
    for (auto& [name, value] : *pictures) {
        const Map* picture = value.ifMap();
        auto at = static_cast<size_t>(picture ? (*picture)["page"].integer(-1) : -1);
        if (at < textures.size() && textures[at])
            sprites[name.string()] = sprite(name, *picture, textures[at]);
        else
            Log::error("picture " + name.string() + ": no such atlas page");
    }
    return true;
}

bool isOnItsWay(const Sprite& sprite) {
    auto& files = all().files;
    auto file = files.find(sprite.texture.get());
    return file != files.end() && Files::resources().comes(file->second);
}

SpritePtr Sprite::find(std::string_view name) {
    if (name.empty()) return nullptr;
    SpritePtr& found = all().sprites[std::string(name)];
    if (!found) {
        Log::error("no picture " + std::string(name));
        found = placeholder();
    }
    return found;
}

bool Sprite::exists(std::string_view name) {
    auto& sprites = all().sprites;
    auto found = sprites.find(std::string(name));
    return found != sprites.end() && found->second != atlases->placeholder;
}

std::vector<SpritePtr> Sprite::findAll(std::string_view folder) {
    std::string start = std::string(folder) + (folder.empty() || folder.ends_with('/') ? "" : "/");
    std::vector<SpritePtr> found;
    for (auto& [name, sprite] : all().sprites)
        if (name.starts_with(start) && sprite != atlases->placeholder) found.push_back(sprite);
    std::sort(found.begin(), found.end(), [](auto& a, auto& b) { return a->name < b->name; });
    return found;
}

SpritePtr Sprite::of(std::shared_ptr<Texture> texture) {
    auto made = std::make_shared<Sprite>();
    made->size = {static_cast<float>(texture->width()), static_cast<float>(texture->height())};
    made->part = made->drawn = Rect::at({}, made->size);
    made->texture = std::move(texture);
    return made;
}

SpritePtr Sprite::decode(std::string_view file, std::string_view name) {
    std::optional<Picture> picture = Picture::decode(file, name);
    return picture ? of(std::make_shared<Texture>(std::move(*picture))) : placeholder();
}

Picture Sprite::pixels() const {
    bool loaded = !texture->_picture.empty();
    const Picture& page = texture->picture();
    float scale = drawn.width > 0 ? part.width / drawn.width : 1;
    constexpr float most = Texture::largest;
    auto whole = [&](float pixels) { return static_cast<int>(std::lround(std::clamp(pixels, -most, most))); };
    Picture made(std::max(whole(size.x * scale), 1), std::max(whole(size.y * scale), 1), page.channels);
    made.premultiplied = page.premultiplied;
    int left = std::max(whole(drawn.x * scale), 0), top = std::max(whole((size.y - drawn.endY()) * scale), 0);
    int fromX = whole(part.x), fromY = whole(part.y);
    int width = std::min({whole(part.width), made.width - left, page.width - fromX});
    int height = std::min({whole(part.height), made.height - top, page.height - fromY});
    for (int y = 0; y < height && width > 0; ++y)
        std::copy_n(page.at(fromX, fromY + y), width * page.channels, made.at(left, top + y));
    if (!loaded) texture->letGo();
    return made;
}

// A faint round spot in the colour of ink: whoever sees it thinks of a shadow, not of a fault.
SpritePtr Sprite::placeholder() {
    SpritePtr& made = atlases->placeholder;
    if (made) return made;
    constexpr int size = 64;
    Picture picture(size, size);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            float from = distance({x + 0.5f, y + 0.5f}, {size / 2.f, size / 2.f}) / (size / 2.f);
            uint8_t* pixel = picture.at(x, y);
            pixel[0] = 0x54, pixel[1] = 0x38, pixel[2] = 0x6a;
            pixel[3] = static_cast<uint8_t>(std::clamp(1 - from, 0.f, 0.5f) * 120);
        }
    return made = of(std::make_shared<Texture>(std::move(picture)));
}

SpritePtr ConvertType<SpritePtr>::read(const Value& value, Resolver*) {
    if (auto* boxed = value.as<SpritePtr>()) return *boxed;
    const Text* wanted = value.ifText();
    if (!wanted && !value.none()) registry::wrongKind("a picture's name", value);
    return wanted ? Sprite::find(*wanted) : nullptr;
}

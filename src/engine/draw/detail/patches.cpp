#include "engine/draw/detail/patches.hpp"

#include <numbers>

#include "engine/draw/sprite.hpp"

void stretch(const Sprite& sprite, const Rect& area, Patches& patches) {
    Vec2 scale{area.width / std::max(sprite.size.x, 1e-3f), area.height / std::max(sprite.size.y, 1e-3f)};
    patches.push_back(
        {Rect::at(area.position() + sprite.drawn.position() * scale, sprite.drawn.size() * scale), sprite.part});
}

namespace {
struct Span {
    float from, to;
};

// What lies between the borders, where little of it shows. Squeezed as a whole it would be read from one of the
// texture's small copies, in which the edges along it are blurred.
Span middle(Span whole, float shown) {
    float centre = (whole.from + whole.to) / 2, half = std::min((whole.to - whole.from) / 2, std::max(shown, 0.f));
    return {centre - half, centre + half};
}
}  // namespace

void slice(const Sprite& sprite, const Rect& area, float scale, Patches& patches) {
    const Sprite::Borders& border = sprite.slice;
    float across = border.left + border.right, along = border.top + border.bottom;
    if (along == 0) scale = area.height / std::max(sprite.size.y, 1e-3f);  // stretches sideways only
    if (across == 0) scale = area.width / std::max(sprite.size.x, 1e-3f);
    if (across > 0) scale = std::min(scale, area.width / across);
    if (along > 0) scale = std::min(scale, area.height / along);

    Vec2 texels{sprite.part.width / std::max(sprite.size.x, 1e-3f),
                sprite.part.height / std::max(sprite.size.y, 1e-3f)};  // in a unit
    const float x[] = {area.x, area.x + border.left * scale, area.endX() - border.right * scale, area.endX()};
    const float y[] = {area.y, area.y + border.bottom * scale, area.endY() - border.top * scale, area.endY()};
    const Rect& part = sprite.part;
    const Span u[] = {{part.x, part.x + border.left * texels.x},
                      middle({part.x + border.left * texels.x, part.endX() - border.right * texels.x},
                             (x[2] - x[1]) / scale * texels.x),
                      {part.endX() - border.right * texels.x, part.endX()}};
    const Span v[] = {{part.endY() - border.bottom * texels.y, part.endY()},
                      middle({part.y + border.top * texels.y, part.endY() - border.bottom * texels.y},
                             (y[2] - y[1]) / scale * texels.y),
                      {part.y, part.y + border.top * texels.y}};
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            Rect where = Rect::around({x[column], y[row]}, {x[column + 1], y[row + 1]});
            if (where.width > 1e-3f && where.height > 1e-3f)
                patches.push_back({where, Rect::around({u[column].from, v[row].from}, {u[column].to, v[row].to})});
        }
}

void tile(const Sprite& sprite, const Rect& area, Patches& patches) {
    constexpr size_t most = 4096;  // a tiny picture on a large area shall not stop the game
    if (!(sprite.drawn.width >= 1 && sprite.drawn.height >= 1)) return;
    for (float y = area.y; y < area.endY(); y += sprite.drawn.height)
        for (float x = area.x; x < area.endX() && patches.size() < most; x += sprite.drawn.width) {
            Vec2 shown{std::min(1.f, (area.endX() - x) / sprite.drawn.width),
                       std::min(1.f, (area.endY() - y) / sprite.drawn.height)};
            Vec2 part = sprite.part.size() * shown;
            patches.push_back({Rect::at({x, y}, sprite.drawn.size() * shown),
                               {sprite.part.x, sprite.part.endY() - part.y, part.x, part.y}});
        }
}

namespace {
// Keeps what lies to the left of the direction as seen from the centre.
size_t keepLeft(const Vec2* from, size_t count, Vec2* to, Vec2 centre, Vec2 direction) {
    auto side = [&](Vec2 p) { return direction.x * (p.y - centre.y) - direction.y * (p.x - centre.x); };
    size_t made = 0;
    for (size_t i = 0; i < count; ++i) {
        Vec2 a = from[i], b = from[(i + 1) % count];
        float da = side(a), db = side(b);
        if (da >= 0) to[made++] = a;
        if ((da >= 0) != (db >= 0)) to[made++] = mix(a, b, da / (da - db));
    }
    return made;
}

// At most half a turn: what two lines cut out.
void paintWedge(Painter& painter, const Texture& texture, const Patch& patch, Vec2 centre, float from, float to) {
    const Rect& where = patch.where;
    const Vec2 whole[] = {where.position(), {where.endX(), where.y}, where.end(), {where.x, where.endY()}};
    Vec2 one[8], other[8];
    size_t corners = keepLeft(whole, 4, one, centre, {std::cos(from), std::sin(from)});
    corners = keepLeft(one, corners, other, centre, {-std::cos(to), -std::sin(to)});
    auto corner = [&](size_t i) -> Painter::Corner {
        Vec2 at = other[std::min(i, corners - 1)];
        return {at,
                {patch.part.x + (at.x - where.x) / where.width * patch.part.width,
                 patch.part.endY() - (at.y - where.y) / where.height * patch.part.height},
                Colour::white};
    };
    for (size_t i = 1; i + 1 < corners; i += 2)
        painter.quad(texture, {corner(0), corner(i), corner(i + 1), corner(i + 2)});
}
}  // namespace

void paintSector(Painter& painter, const Texture& texture, const Patch& patch, Vec2 centre, float from, float to) {
    float half = std::min(to - from, std::numbers::pi_v<float>);
    if (half <= 0) return;
    paintWedge(painter, texture, patch, centre, from, from + half);
    if (from + half < to) paintWedge(painter, texture, patch, centre, from + half, to);
}

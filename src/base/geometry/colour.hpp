#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// A colour with its opacity, each part from 0 to 1, so that tweens can move between two. Vertices take it packed.
struct Colour {
    float r = 1;
    float g = 1;
    float b = 1;
    float a = 1;

    static const Colour white, black, clear;

    // 0xRRGGBB, as colours are written in code.
    static constexpr Colour hex(uint32_t rgb, float alpha = 1) {
        return {static_cast<float>(rgb >> 16 & 255) / 255, static_cast<float>(rgb >> 8 & 255) / 255,
                static_cast<float>(rgb & 255) / 255, alpha};
    }
    // "#RGB", "#RGBA", "#RRGGBB", "#RRGGBBAA" or one of the common colour names, in any case.
    static std::optional<Colour> parse(std::string_view text);
    // "#RRGGBB", with "AA" only when it is not opaque.
    std::string html() const;

    // Four bytes that lie in memory as r, g, b, a.
    constexpr uint32_t packed() const { return byte(r) | byte(g) << 8 | byte(b) << 16 | byte(a) << 24; }
    static constexpr Colour unpack(uint32_t packed) {
        return {static_cast<float>(packed & 255) / 255, static_cast<float>(packed >> 8 & 255) / 255,
                static_cast<float>(packed >> 16 & 255) / 255, static_cast<float>(packed >> 24) / 255};
    }

    constexpr Colour withAlpha(float alpha) const { return {r, g, b, alpha}; }

    // Part by part, as a tint works.
    friend constexpr Colour operator*(const Colour& x, const Colour& y) {
        return {x.r * y.r, x.g * y.g, x.b * y.b, x.a * y.a};
    }
    friend constexpr bool operator==(const Colour&, const Colour&) = default;

private:
    static constexpr uint32_t byte(float part) {
        return part > 0 ? part < 1 ? static_cast<uint32_t>(part * 255 + 0.5f) : 255 : 0;
    }
};

inline constexpr Colour Colour::white{1, 1, 1, 1};
inline constexpr Colour Colour::black{0, 0, 0, 1};
inline constexpr Colour Colour::clear{0, 0, 0, 0};

constexpr Colour mix(const Colour& from, const Colour& to, float amount) {
    return {from.r + (to.r - from.r) * amount, from.g + (to.g - from.g) * amount, from.b + (to.b - from.b) * amount,
            from.a + (to.a - from.a) * amount};
}

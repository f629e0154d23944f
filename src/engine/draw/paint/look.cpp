#include "engine/draw/paint/look.hpp"

namespace {
constexpr float both(float x, float y) {
    return 1 - (1 - x) * (1 - y);
}
}  // namespace

Look Look::under(const Look& above) const {
    Look look{tint * above.tint, overlay * above.tint.withAlpha(1), both(grey, above.grey), both(light, above.light)};
    if (above.overlay.a > 0) {
        float amount = both(overlay.a, above.overlay.a);
        look.overlay = mix(look.overlay, above.overlay, above.overlay.a / amount).withAlpha(amount);
    }
    return look;
}

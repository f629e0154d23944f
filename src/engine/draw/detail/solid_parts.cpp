#include "engine/draw/detail/solid_parts.hpp"

#include <mutex>
#include <unordered_map>

namespace {
// Outlives every texture. Some textures end on other threads, once these have read their pixels.
struct Parts {
    std::mutex mutex;
    std::unordered_map<const Texture*, std::vector<Rect>> of;
};
Parts& solidParts() {
    static auto& parts = *new Parts;
    return parts;
}
}  // namespace

void SolidParts::add(const Texture& texture, const Rect& part) {
    std::lock_guard lock(solidParts().mutex);
    solidParts().of[&texture].push_back(part);
}

const std::vector<Rect>& SolidParts::of(const Texture& texture) {
    static const std::vector<Rect> none;
    std::lock_guard lock(solidParts().mutex);
    auto found = solidParts().of.find(&texture);
    return found == solidParts().of.end() ? none : found->second;
}

void SolidParts::forget(const Texture& texture) {
    std::lock_guard lock(solidParts().mutex);
    solidParts().of.erase(&texture);
}

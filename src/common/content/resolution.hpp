#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/draw/sprite.hpp"

// Pictures that exist in several sizes, told apart by the end of their names: "rooms/attic_sm", "rooms/attic_lg". The
// settings "global_resolution_list" and "sprite_resolutions" say which ends there are and which sizes they serve.
namespace Resolution {
// The end of this source's name, if it is one of those.
std::optional<std::string> tagOf(std::string_view source);

// The variant that suits a slot of this size; the named picture itself when none does.
SpritePtr best(std::string_view source, std::string_view tag, Vec2 slotSize);
}  // namespace Resolution

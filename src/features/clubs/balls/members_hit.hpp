#pragma once

#include "base/value/value.hpp"
#include "common/audio/clip_field.hpp"

class Object;

namespace MembersHit {
void flash();  // the button of the club's members
// A called ball has reached the members' button: stars fly from it to `content`'s layer, and whomever it has hit pops
// up with the points.
void show(const Value& hits, Object* content, const SoundClipPtr& sound);
}  // namespace MembersHit

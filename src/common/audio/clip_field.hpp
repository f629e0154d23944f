#pragma once

#include "base/registry/class_info.hpp"
#include "engine/sound/clip.hpp"

using SoundClipPtr = std::shared_ptr<SoundClip>;

// Templates name clips: "effects/tap".
template <>
struct ConvertType<SoundClipPtr> {
    static constexpr const char* name = "sound";
    static SoundClipPtr read(const Value& value, Resolver* resolver);  // a name, or a boxed clip
    static Value write(const SoundClipPtr& clip) { return clip ? Value::box(clip) : Value(); }
};

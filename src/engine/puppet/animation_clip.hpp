#pragma once

#include <memory>
#include <vector>

#include "engine/motion/curve.hpp"

class Animator;
class AnimationClip;
using AnimationClipPtr = std::shared_ptr<const AnimationClip>;

// A movement of one object and what lies below it, written in animations/NAME.json for an Animator to play:
//   {"length": 0.8, "loops": false,
//    "tracks": {"": {"scale": [[0, 0], [0.3, 1.1], [0.8, 1]]}, "badge/glow": {"alpha": [[0, 0], [0.8, 1]]}},
//    "calls": [[0.3, "playSound", "badge"]]}
// Tracks are x, y, moveX, moveY (from where the object was), scale, scaleX, scaleY, rotation, tiltX, tiltY, width,
// height, alpha, active, or a registered method such as "Image.setFillAmount". A call goes to a component on the
// animator's own object, with at most one constant.
class AnimationClip {
public:
    struct Track {
        std::string object, property;
        Curve line;
    };
    struct Call {
        double time;
        std::string method;
        List arguments;
    };

    // None, with a log line once, when there is no such clip.
    static AnimationClipPtr find(std::string_view name);
    static AnimationClipPtr read(std::string_view name, const Value& json);  // throws GameError

    std::string name;
    double length = 0;
    bool loops = false;
    std::vector<Track> tracks;
    std::vector<Call> calls;  // in the order of their times
};

template <>
struct ConvertType<AnimationClipPtr> {
    static constexpr const char* name = "clip";
    static AnimationClipPtr read(const Value& value, Resolver*) {
        if (auto* boxed = value.as<AnimationClipPtr>()) return *boxed;
        return value.none() ? nullptr : AnimationClip::find(value.text());
    }
    static Value write(const AnimationClipPtr& clip) { return clip ? Value::box(clip) : Value(); }
};

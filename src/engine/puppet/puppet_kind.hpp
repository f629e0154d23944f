#pragma once

#include <memory>
#include <vector>

#include "engine/draw/sprite.hpp"
#include "engine/motion/curve.hpp"

// How far a joint is from where it was drawn.
struct JointPose {
    Vec2 move;
    float turn = 0;  // degrees, anticlockwise
    Vec2 scale{1, 1};
    float alpha = 1;  // of the joint and all that hangs on it
};

// One drawn character as its files describe it, shared by all puppets that play it: joints and parts from
// puppets/NAME.rig.json, which the build makes from the picture, and the clips from puppets/NAME.json, which is written
// by hand. Characters with the same joints share one such file by {"like": "figure"}. Measures are units of the whole
// picture, from its lower left corner.
class PuppetKind {
public:
    struct Joint {
        Text name;
        int parent;  // stands before it
        Vec2 pivot;
    };
    struct Part {
        int joint;
        SpritePtr picture;
    };
    enum class Channel : uint8_t { MoveX, MoveY, Turn, ScaleX, ScaleY, Alpha };
    struct Track {
        int joint;
        Channel channel;
        Curve line;
    };
    struct Swap {  // another picture for a joint's first part, from a time on; none: its own
        int part;
        double time;
        SpritePtr picture;
    };
    struct Event {
        double time;
        Text name;
    };
    struct Clip {
        Text name;
        double length = 0;
        double mix = 0;  // seconds of passing over to it from another one
        std::vector<Track> tracks{};
        std::vector<Swap> swaps{};
        std::vector<Event> events{};  // in the order of their times

        void apply(double time, std::vector<JointPose>& pose) const;  // on top of what is there
    };
    struct Soft {  // swings after the joint it hangs on
        int joint;
        float amount;  // 1 for what hangs quite loose
    };

    // None, with a log line once, when there is no such character.
    static std::shared_ptr<const PuppetKind> find(std::string_view name);
    // One that came in a content pack: from now on it is found.
    static void add(std::string_view name, const Value& rig, const Value& clips);
    // Throws GameError with what is wrong.
    static std::shared_ptr<const PuppetKind> read(const Value& rig, const Value& clips);

    int joint(std::string_view name) const;  // -1 when there is none
    const Clip* clip(std::string_view name) const;

    Vec2 size;
    std::vector<Joint> joints;
    std::vector<Part> parts;
    std::vector<Clip> clips;  // "empty" is always there
    std::vector<Soft> soft;
    double blinkLeast = 0, blinkMost = 0;  // seconds between two runs of the clip "blink"
};

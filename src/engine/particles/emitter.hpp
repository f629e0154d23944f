#pragma once

#include <array>
#include <memory>

#include "base/geometry/colour.hpp"
#include "engine/draw/sprite.hpp"
#include "engine/motion/curve.hpp"

// Two ends between which each particle draws its own number. In files a number or a pair.
struct Span {
    float least = 0, most = 0;
    Span() = default;
    Span(float both) : least(both), most(both) {}
    Span(float from, float to) : least(from), most(to) {}
};

// How one kind of particle comes, moves and goes. Measures are the object's units, seconds and degrees; y grows
// upwards. Over its life a particle's size, opacity and colour follow lines from 0 to 1.
struct Emitter {
    std::vector<SpritePtr> pictures;  // each takes one of them
    std::vector<Colour> colours;      // and one of these

    int burst = 0;      // at once
    float rate = 0;     // a second, for as long as `seconds`
    float seconds = 1;  // then it ends, or begins again
    bool loops = false;
    float delay = 0;
    bool underway = false;  // begins as if it had been running for long

    Span life{1};
    Span speed, direction{0, 360};
    bool outward = false;  // away from the middle; direction then only adds to it
    Span size{20};
    Span turn, spin;     // where it points, and how fast that changes
    Span flutter;        // turns a second about its own axis, as paper and coins do
    Vec2 gravity;        // units a second, each second
    float drag = 0;      // 0.7 halves its speed in a second
    float sway = 0;      // units to both sides …
    float swayTime = 2;  // … in so many seconds
    float light = 0;     // 1: added to what lies behind

    // Where they begin: a ring, filled from its edge inwards by `thickness`, or a box, or the object's whole rectangle.
    Vec2 at;
    float radius = 0, thickness = 1;
    Vec2 box;
    bool fillsObject = false;

    // Lines over a life, in steps.
    template <class T>
    using Line = std::array<T, 33>;
    Line<float> sizeLine, alphaLine;
    Line<Colour> colourLine;
    void setSizeLine(const Curve& curve);
    void setAlphaLine(const Curve& curve);

    Emitter();
    static Emitter read(const Value& json);  // throws GameError
};

// An effect as its file describes it, particles/NAME.json: one emitter, or a list of them as "layers". None, with a log
// line once, when there is no such effect.
using Effect = std::vector<Emitter>;
std::shared_ptr<const Effect> findEffect(std::string_view name);

#pragma once

#include <optional>

#include "base/geometry/vec2.hpp"
#include "engine/draw/paint/look.hpp"
#include "engine/scene/component.hpp"

// What an object gets from the groups and masks above it.
struct Inherited {
    static constexpr Rect everywhere{-1e9f, -1e9f, 2e9f, 2e9f};

    Look look;
    Rect clip = everywhere;    // pixels
    uint16_t masks = 0;        // of those that are no plain rectangle
    bool interactable = true;  // buttons answer
    bool takesTaps = true;     // else taps go to what lies behind
    uint32_t stamp = 0;        // differs when any of it does

    bool sameAs(const Inherited& other) const;
};

// Base of components that change how their object and all below it are drawn and tapped.
class DrawGroup : public Component {
    REGISTERED_CLASS
public:
    // Among everything in the scene: then the object is drawn before or after all of it, in place of where it stands
    // among its siblings. The rest has order 0. Masks above do not cut it.
    virtual std::optional<int> drawOrder() const { return {}; }
    virtual void apply(Inherited& inherited) const { (void)inherited; }

protected:
    explicit DrawGroup(Steps steps = Steps::None) : Component(steps) { play(Groups); }

private:
    friend class DrawOrder;
    Inherited _last;
};

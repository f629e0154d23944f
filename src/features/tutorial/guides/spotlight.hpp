#pragma once

#include "engine/motion/sequence.hpp"
#include "engine/scene/object.hpp"
#include "framework/canvas/canvas_manager.hpp"

class Canvas;
class TapArea;

namespace Zolvane::Tutorial {
class SharedTutorialBlock;

// The dark over the whole screen behind what a guide shows. It comes and goes softly, and stays while one target
// follows the other.
class Dim {
public:
    enum class Blocks { Taps, Nothing };

    ~Dim();
    void fadeIn(CanvasManager::Layer layer, Blocks blocks, Action onComplete = {});
    void fadeOut();
    // What lies above the dark is drawn in this order.
    int orderAbove() const;
    bool shown() const { return _shown; }

private:
    Ref<SharedTutorialBlock> _block;
    Tween _fade;
    bool _shown = false;
};

// Shows one object above the dark and lets it pulse. It stays where it is in the scene and is only drawn later, so that
// lists, layouts, motions and whatever asks for it go on as ever. When this ends, all is as before.
class Spotlight : public Tracked {
public:
    explicit Spotlight(Object& target);
    ~Spotlight() override;

    void raise(int order);
    void pulse();
    Object* target() const { return _target.get(); }

private:
    void lower();

    Ref<Object> _target;
    Ref<Object> _lit;  // the target, or what it lies on when it has no picture itself
    Vec2 _scale;       // at rest
    Sequence _pulse;
    std::vector<std::pair<Ref<Canvas>, int>> _orders;  // the target's own canvases, and what they were
    Ref<Canvas> _added;
    Ref<TapArea> _tapArea;  // where it has no picture of its own that a finger could meet
};
}  // namespace Zolvane::Tutorial

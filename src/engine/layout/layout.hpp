#pragma once

#include <vector>

#include "engine/scene/object.hpp"

// What an object would like on one axis: at least `least`, gladly `preferred`, and a share of what is left over.
struct LayoutWish {
    float least = 0, preferred = 0, flexible = 0;
    friend bool operator==(const LayoutWish&, const LayoutWish&) = default;
};

enum class Axis : uint8_t { Across, Up };
constexpr float& along(Vec2& v, Axis axis) {
    return axis == Axis::Across ? v.x : v.y;
}
constexpr float along(const Vec2& v, Axis axis) {
    return axis == Axis::Across ? v.x : v.y;
}

// Base of components that give sizes and places to their object or its children. They say when something has changed;
// the layout pass then asks from the leaves upwards what is wished for, and arranges from the top downwards.
class LayoutControl : public Component {
    REGISTERED_CLASS
public:
    const LayoutWish& wish(Axis axis);

protected:
    LayoutControl() : Component(Steps::None) { play(Arranges); }
    void onLayoutChanged() override;

    virtual LayoutWish measure(Axis axis) = 0;
    virtual void arrange(Axis axis) = 0;  // across first; what is wished for upwards may follow from it

private:
    friend class Layout;
    LayoutWish _wishes[2];
    bool _measured[2] = {false, false};
    bool _marked = false;
};

// The layout pass over everything that has changed.
class Layout {
public:
    static Layout& current();

    // By the frame loop.
    void settle();
    // At once, for whoever must know the places now.
    static void rebuild(Object& object);

    // What an object wishes for, by its LayoutElement, its own layout or its content.
    static LayoutWish wishOf(Object& object, Axis axis);
    static bool ignored(const Object& object);  // inactive, or outside the layout by its own wish

private:
    friend class LayoutControl;
    void mark(LayoutControl& control);
    std::vector<LayoutControl*> takeMarked();

    std::vector<Ref<LayoutControl>> _marked;
    LayoutControl* _arranging = nullptr;
};

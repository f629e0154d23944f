#pragma once

#include "engine/draw/paint/draw_group.hpp"

// Draws its object before or after everything else in the scene, whatever its place among its siblings.
class Canvas : public DrawGroup {
    REGISTERED_CLASS
public:
    bool overridesSorting() const { return _overridesSorting; }
    void setOverridesSorting(bool overrides) { _overridesSorting = overrides; }
    int order() const { return _order; }
    void setOrder(int order) { _order = order; }
    std::optional<int> drawOrder() const override {
        return _overridesSorting ? std::optional<int>(_order) : std::nullopt;
    }

private:
    bool _overridesSorting = true;
    int _order = 0;
};

// Makes its object as large as the screen and scales it, so that everything below is measured in the units of the
// design: 1920 x 1080. Longer screens show more at the sides, squarer ones above and below.
class CanvasScaler : public Component {
    REGISTERED_CLASS
public:
    Vec2 reference() const { return _reference; }
    void setReference(Vec2 size) { _reference = size; }
    // 0: the reference's width always fits, 1: its height, between: some of both; below 0: whichever shows more.
    float match() const { return _match; }
    void setMatch(float match) { _match = match; }
    void fit();

private:
    void onEnabled() override { fit(); }
    void onFrame() override { fit(); }

    Vec2 _reference{1920, 1080};
    float _match = -1;
};

// Keeps its object clear of notches and round corners, on the chosen sides.
class SafeArea : public Component {
    REGISTERED_CLASS
public:
    void fit();

private:
    void onEnabled() override { fit(); }
    void onFrame() override { fit(); }

    bool _left = true, _right = true, _top = true, _bottom = true;
};

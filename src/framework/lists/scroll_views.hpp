#pragma once

#include "engine/ui/scroll_view.hpp"
#include "framework/lists/mono_tray2.hpp"

// Draws only what can be seen of a long list: what each slot of the trays holds is hidden while the slot is outside the
// scroll view on the same object. A slot has exactly one child, so that it keeps its place.
class ScrollViewHideChildren : public Component {
    REGISTERED_CLASS
public:
    void hideOutside();

private:
    void onStarted() override;

    std::vector<Ref<MonoTray2>> _monoTrays;
    bool _hideChildrenWhenOutOfView = true;
};

// A list inside another one: the wheel turns the outer one when everything in this one can be seen anyway, and a quick
// slanting drag moves both. Drags across its direction go there with every scroll view.
class InnerScrollView : public ScrollView {
    REGISTERED_CLASS
public:
    void onDrag(const PointerEvent& event) override;
    void onDragEnd(const PointerEvent& event) override;
    void onWheel(const PointerEvent& event) override;

private:
    void letGo(const PointerEvent& event);

    float deltaThresholdX = 15, deltaThresholdY = 15;  // pixels in a frame; a drag slants when it moves by both
    Ref<ScrollView> _parentDragged;                    // moves along
};

// Deaf to the wheel.
class StoryBookScrollView : public ScrollView {
    REGISTERED_CLASS
public:
    StoryBookScrollView() { setWants(Drag); }
};

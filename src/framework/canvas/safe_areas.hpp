#pragma once

#include "framework/canvas/canvas_manager.hpp"

// The layers keep what they hold clear of notches and round corners. These components fit single objects to that when
// they start, and most of them again when the margins have changed.

// Lets its object reach out into the margins again, on the chosen sides.
class IgnoreSafeArea : public Component {
    REGISTERED_CLASS
public:
    enum IgnoreSafeAreaDirections : int { None = 0, Top = 1, Right = 2, Bottom = 4, Left = 8, Everything = 15 };

    Event<> afterFix;
    bool fixedSettings() const { return _fixedSettings; }
    void fixPadding();

private:
    void onStarted() override { fixPadding(); }
    void reachOut(const Padding& margins);

    bool _setWithDimensions = false;  // covers the whole layer
    bool _anchored = false;           // hangs at an edge and moves out with it
    int _safeAreaDirection = Everything;
    bool _fixedSettings = false;
};

// Moves its object in by the left margin, once.
class ConformParentSafeArea : public Component {
    REGISTERED_CLASS
public:
    void conformToSafeArea();

private:
    void onStarted() override { conformToSafeArea(); }
    bool _fixHorizontal = false;
};

// Puts its object to a side or corner of the screen itself, beyond the margins.
class ScreenAlignment : public Component {
    REGISTERED_CLASS
public:
    enum class AlignTo : uint8_t {
        TopLeft,
        TopMiddle,
        TopRight,
        MiddleLeft,
        MiddleRight,
        BottomLeft,
        BottomMiddle,
        BottomRight
    };
    void pin();

private:
    void onStarted() override;
    AlignTo _alignTo = AlignTo::TopMiddle;
};

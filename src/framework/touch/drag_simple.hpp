#pragma once

#include "framework/touch/drag_simple1.hpp"

// A dialog whose pages can be turned with a swipe.
class ISwipedPages {
public:
    enum class SwipeDirection : uint8_t { Left, Right };  // where the finger moved

    virtual ~ISwipedPages() = default;
    virtual size_t panelCount() const = 0;
    virtual void dragTap(SwipeDirection swipe) = 0;
};

// Turns the pages of the dialog that it names, as long as there is more than one.
class DragSimple : public DragSimple1 {
    REGISTERED_CLASS
private:
    void swiped(bool left) override;

    Ref<Component> _nav;  // plays ISwipedPages; the nearest upwards when none is named
};

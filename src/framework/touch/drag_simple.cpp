/*
 * Passes a swipe to the pages first and then to the base class's bindings and event; with fewer
 * than two pages neither hears of it.
 */
#include "framework/touch/drag_simple.hpp"

const ClassInfo DragSimple::info("DragSimple", &DragSimple1::info, makes<DragSimple>(),
                                 {field("_nav", &DragSimple::_nav)});

void DragSimple::swiped(bool left) {
    using Swipe = ISwipedPages::SwipeDirection;
    auto* pages = _nav ? dynamic_cast<ISwipedPages*>(_nav.get()) : object().getAbove<ISwipedPages>();
    if (!pages || pages->panelCount() < 2) return;
    // Turning a page may end this object.
    Ref<DragSimple> self(this);
    pages->dragTap(left ? Swipe::Left : Swipe::Right);
    if (self) DragSimple1::swiped(left);
}

/*
 * Holds three sizes and an opt-out flag for one object, and calls layoutChanged on that object
 * when a setter really alters one of them.
 */
#pragma once

#include "engine/layout/layout.hpp"

// Overrules what an object would wish for by itself. What is below 0 is left to the content.
class LayoutElement : public Component {
    REGISTERED_CLASS
public:
    LayoutElement() : Component(Steps::None) {}

    Vec2 least() const { return _least; }
    Vec2 preferred() const { return _preferred; }
    Vec2 flexible() const { return _flexible; }
    void setLeast(Vec2 size) { change(_least, size); }
    void setPreferred(Vec2 size) { change(_preferred, size); }
    // The height goes back in as it is, so it can stay at -1 while the width is fixed.
    void setPreferredWidth(float width) { setPreferred({width, _preferred.y}); }
    void setPreferredHeight(float height) { setPreferred({_preferred.x, height}); }
    void setFlexible(Vec2 share) { change(_flexible, share); }
    bool ignoresLayout() const { return _ignoresLayout; }
    void setIgnoresLayout(bool ignores) { change(_ignoresLayout, ignores); }

private:
    template <class T>
    void change(T& member, const T& value) {
        // Setting the same size again every frame causes no layoutChanged.
        if (member == value) return;
        member = value;
        object().layoutChanged();
    }
    Vec2 _least{-1, -1}, _preferred{-1, -1}, _flexible{-1, -1};
    bool _ignoresLayout = false;
};

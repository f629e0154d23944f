#pragma once

#include "engine/draw/material.hpp"
#include "engine/draw/paint/painter.hpp"
#include "engine/scene/component.hpp"

// Base of everything that shows on the screen: pictures, texts, puppets, particles. A subclass draws itself in its
// object's units and says when it has changed; until then, and while the object rests, the last drawing is used again.
class Graphic : public Component {
    REGISTERED_CLASS
public:
    // Tint and opacity.
    const Colour& colour() const { return _colour; }
    void setColour(const Colour& colour) { change(_colour, colour); }
    float alpha() const { return _colour.a; }
    void setAlpha(float alpha) { change(_colour.a, alpha); }
    // Covers the picture by its alpha: white for a flash.
    const Colour& overlay() const { return _overlay; }
    void setOverlay(const Colour& colour) { change(_overlay, colour); }
    void setOverlayAmount(float amount) { change(_overlay.a, amount); }
    float grey() const { return _grey; }
    void setGrey(float amount) { change(_grey, amount); }  // 1: no colour left
    float light() const { return _light; }
    void setLight(float amount) { change(_light, amount); }  // 1: adds to what lies behind
    Look look() const { return {_colour, _overlay, _grey, _light}; }

    // Shared with all that were given the same one.
    const MaterialPtr& material() const { return _material; }
    void setMaterial(MaterialPtr material) { change(_material, std::move(material)); }
    Material& ownMaterial();  // from now on a copy, which nobody else uses

    bool takesTaps() const { return _takesTaps; }
    void setTakesTaps(bool takes) { _takesTaps = takes; }
    // Whether a tap there meets this graphic: the object's rectangle, unless a subclass knows better.
    virtual bool hit(Vec2 worldPoint) const;

protected:
    explicit Graphic(Steps steps = Steps::None) : Component(steps) { play(Draws); }

    virtual void draw(Painter& painter) = 0;
    // What the painter applies to it. A subclass that brings its colour into the drawing itself leaves it out here.
    virtual Look drawnLook() const { return look(); }
    // Draw again. Moves, new sizes and colours are noticed without it.
    void changed() { ++_changes; }
    template <class T, class U>
    void change(T& member, U&& value) {
        if (member == value) return;
        member = std::forward<U>(value);
        changed();
    }

private:
    friend class Painter;
    Colour _colour;
    Colour _overlay{1, 1, 1, 0};
    float _grey = 0, _light = 0;
    MaterialPtr _material;
    MaterialPtr _own;
    bool _takesTaps = true;
    uint32_t _changes = 1;
    Drawn _drawn;
};

#pragma once

#include "engine/draw/painter.hpp"
#include "engine/scene/component.hpp"

class Material;

// Base of everything that shows on the screen: pictures, texts, puppets, particles. A subclass draws itself in its
// object's units and says when it has changed; until then, and while the object rests, the last drawing is used again.
class Graphic : public Component {
    REGISTERED_CLASS
public:
    const Colour& colour() const { return _colour; }
    void setColour(const Colour& colour);
    float alpha() const { return _colour.a; }
    void setAlpha(float alpha);
    // Covers the picture by its alpha: white for a flash.
    const Colour& overlay() const { return _overlay; }
    void setOverlay(const Colour& colour);
    void setOverlayAmount(float amount);
    float grey() const { return _grey; }
    void setGrey(float amount);  // 0 to 1
    float light() const { return _light; }
    void setLight(float amount);  // 1 adds to what lies behind
    Look look() const { return {_colour, _overlay, _grey, _light}; }

    // Shared with others that were given the same; change a copy to change only this one.
    const std::shared_ptr<Material>& material() const { return _material; }
    void setMaterial(std::shared_ptr<Material> material);
    Material& ownMaterial();

    bool takesTaps() const { return _takesTaps; }
    void setTakesTaps(bool takes) { _takesTaps = takes; }
    // Whether a tap there meets this graphic: the object's rectangle, unless a subclass knows better.
    virtual bool hit(Vec2 worldPoint) const;

protected:
    explicit Graphic(Steps steps = Steps::None);

    virtual void draw(Painter& painter) = 0;
    // Draw again in this frame, and until it was drawn. Moving, colouring and resizing are noticed without it.
    void changed() { _changed = true; }

private:
    friend class DrawPass;
    Colour _colour;
    Colour _overlay{1, 1, 1, 0};
    float _grey = 0, _light = 0;
    std::shared_ptr<Material> _material;
    bool _takesTaps = true;
    bool _changed = true;

    // Where the last drawing lies among the frame's, and what it was made for.
    struct Drawn {
        uint32_t frame = 0, moves = 0, above = 0;
        uint32_t firstVertex = 0, vertices = 0, firstRun = 0, runs = 0;
    };
    Drawn _drawn;
};

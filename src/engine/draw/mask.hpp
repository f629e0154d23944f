#pragma once

#include "engine/draw/paint/draw_group.hpp"
#include "engine/draw/paint/painter.hpp"

class Graphic;

// Cuts everything below its object, but not the object's own graphics. An upright rectangle costs next to nothing: use
// it for scroll views. Other shapes end the batch.
class Mask : public Component {
    REGISTERED_CLASS
public:
    enum class Shape {
        Rectangle,
        Rounded,  // with the corners' radius
        Picture,  // where the object's own graphic is more than half opaque
    };

    Mask();

    Shape shape() const { return _shape; }
    void setShape(Shape shape) { _shape = shape; }
    float radius() const { return _radius; }
    void setRadius(float radius);
    // Whether the picture that gives the shape shows as well.
    bool showsPicture() const { return _showsPicture; }
    void setShowsPicture(bool shows) { _showsPicture = shows; }

    // A rectangle that no turn has tilted: then cutting needs no stencil.
    bool plain() const;
    bool contains(Vec2 worldPoint) const;

private:
    friend class DrawOrder;
    friend class Painter;
    Graphic* picture() const;
    float cornerRadius() const;
    void draw(Painter& painter) const;

    Shape _shape = Shape::Rectangle;
    float _radius = 0;
    bool _showsPicture = true;

    uint32_t _changes = 0;
    Inherited _last;
    Drawn _on, _off;
};

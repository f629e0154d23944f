#pragma once

#include "engine/draw/graphic.hpp"
#include "engine/draw/sprite.hpp"

// Shows a sprite in its object's rectangle. One with borders is nine-sliced: its corners keep their form at any size.
// Any picture can be filled in part: along a line for a progress bar, around a point for a clock. In a template an
// object without a size takes the picture's.
class Image : public Graphic {
    REGISTERED_CLASS
public:
    enum class Mode {
        Whole,      // nine-sliced where the picture has borders, else stretched
        Stretched,  // borders or not
        Tiled,      // repeated in its own size
    };
    enum class Fill { Full, Horizontal, Vertical, Quarter, Half, Around };
    // Where filling begins. Quarter: the corner that it turns about. Half: the side whose middle it turns about.
    // Around: the side at which it begins.
    enum class Origin { Left, Bottom, Right, Top, BottomLeft, BottomRight, TopRight, TopLeft };

    const SpritePtr& sprite() const { return _sprite; }
    void setSprite(SpritePtr sprite) { change(_sprite, std::move(sprite)); }
    void setPicture(const Text& name) { setSprite(Sprite::find(name)); }
    void setNativeSize();

    Mode mode() const { return _mode; }
    void setMode(Mode mode) { change(_mode, mode); }
    // Of the borders, where a panel is drawn smaller than the picture was meant for.
    float sliceScale() const { return _sliceScale; }
    bool keepsAspect() const { return _keepsAspect; }
    void setKeepsAspect(bool keeps) { change(_keepsAspect, keeps); }

    float fillAmount() const { return _fillAmount; }
    void setFillAmount(float amount);  // kept within 0 and 1
    Fill fill() const { return _fill; }
    void setFill(Fill fill, Origin origin, bool clockwise = true);
    bool clockwise() const { return _clockwise; }
    void setClockwise(bool clockwise) { change(_clockwise, clockwise); }

protected:
    void draw(Painter& painter) override;
    void onAuthored(const Map& node) override;

private:
    Rect area() const;

    SpritePtr _sprite;
    Mode _mode = Mode::Whole;
    float _sliceScale = 1;
    float _rim = 0;  // above 0 only so much of its edge is drawn: for a shadow whose middle is covered anyway
    bool _keepsAspect = false;
    Fill _fill = Fill::Full;
    Origin _origin = Origin::Left;
    bool _clockwise = true;
    float _fillAmount = 1;
};

#pragma once

#include "engine/draw/graphic.hpp"
#include "engine/draw/texture.hpp"

// Shows a texture that is no part of an atlas: one that was downloaded, drawn upon, or that repeats as it moves along.
class RawImage : public Graphic {
    REGISTERED_CLASS
public:
    const std::shared_ptr<Texture>& texture() const { return _texture; }
    void setTexture(std::shared_ptr<Texture> texture) { change(_texture, std::move(texture)); }

    // What shows of it: 0 to 1 from the lower left corner. Beyond that it repeats, if it was made to.
    const Rect& part() const { return _part; }
    void setPart(const Rect& part) { change(_part, part); }

protected:
    void draw(Painter& painter) override;

private:
    std::shared_ptr<Texture> _texture;  // in templates a file of the game: "patterns/stars.pix"
    Rect _part{0, 0, 1, 1};
};

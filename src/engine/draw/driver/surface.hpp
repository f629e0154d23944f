#pragma once

#include "base/geometry/vec2.hpp"
#include "engine/draw/driver/gl.hpp"

// Something to draw on: the window, until it is given a size and with it a texture and a stencil of its own. What it
// holds ends with the driver.
class Surface {
public:
    explicit Surface(const Gl& gl) : _gl(gl) {}

    void resize(int width, int height);
    bool isWindow() const { return _frame == 0; }
    GLuint texture() const { return _colours; }
    Vec2 size() const { return {static_cast<float>(_width), static_cast<float>(_height)}; }

    // From now on the screen's picture goes to this part of it.
    void use(const Rect& part) const;
    void use() const { use({0, 0, static_cast<float>(_width), static_cast<float>(_height)}); }

private:
    const Gl& _gl;
    GLuint _frame = 0, _colours = 0, _stencil = 0;
    int _width = 0, _height = 0;
};

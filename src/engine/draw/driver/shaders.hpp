#pragma once

#include "engine/draw/driver/gl.hpp"

// The programs that draw vertices. There is one for each mixture of what a batch needs, compiled when first needed.
class Shaders {
public:
    enum Part {
        Picture = 1,
        Glyphs = 2,
        Backdrop = 4,  // a part of the texture lies over the whole screen
        Spreads = 8,   // blurs it along one axis
        Recolours = 16,
        Cuts = 32,
        Covered = 64,
        Count = 128
    };

    struct Program {
        bool linked = false;
        GLuint name = 0;
        GLint scale = -1;   // from pixels to the driver's -1 to 1
        GLint part = -1;    // of the texture that lies over the screen
        GLint edge = -1;    // how far its pixels are read
        GLint spread = -1;  // of a blur, in texture units
        GLint cover = -1;   // tiling and offset of a material's texture
        GLint coverAmount = -1;
        GLint least = -1;  // opacity that counts, of what cuts
    };

    explicit Shaders(const Gl& gl) : _gl(gl) {}
    const Program& get(int parts);

private:
    GLuint compile(GLenum kind, int parts, const char* source);
    Program link(int parts);

    const Gl& _gl;
    Program _programs[Count];
};

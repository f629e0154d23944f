#pragma once

#include "engine/draw/driver/gl.hpp"

// The programs that draw vertices. There is one for each mixture of what a batch holds, compiled when first needed.
class Shaders {
public:
    enum Part { Cuts = 4, Covered = 8, Count = 16 };  // beside the bits of DrawKind

    struct Program {
        bool linked = false;
        GLuint name = 0;
        GLint scale = -1;       // from pixels to the driver's -1 to 1
        GLint fieldTexel = -1;  // of the glyph field, in texture units
        GLint cover = -1;       // tiling and offset of a material's texture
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

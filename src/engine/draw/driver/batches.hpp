#pragma once

#include "engine/draw/driver/batching.hpp"
#include "engine/draw/driver/shaders.hpp"
#include "engine/draw/driver/surface.hpp"
#include "engine/draw/driver/textures.hpp"

// Takes a frame's vertices to the driver, each batch with the simplest shader that it needs. A new list replaces the
// last one; without one, that is drawn again.
class Batches {
public:
    Batches(const Gl& gl, const Renderer::Options& options);

    void load(const DrawList& list, Vec2 screen);
    // The screen is the part `stage` of the surface.
    void draw(const Surface& surface, const Rect& stage, const Colour& background, Renderer::Statistics& statistics);
    // Draws the last list once more, for `drawKept` to lay it over what is drawn then.
    void keep(Vec2 size, const Colour& background);
    void drawKept(float opacity);
    void forgetKept() { _kept.surface.resize(1, 1); }  // it takes as much memory as the screen
    // Whether a texture of the list was changed since it was drawn.
    bool stale() const;
    // Whether nothing was missing when it was drawn.
    bool complete() const { return _textures.complete(); }

private:
    // A picture of the screen, smaller than that, in the corner of a surface that is large enough for any.
    struct Small {
        explicit Small(const Gl& gl) : surface(gl) {}
        Surface surface;
        Vec2 size;
    };

    void clear();
    void draw(const Batch& batch);
    void cutTo(const Batch& batch, const Rect& stage);
    void drawQuads(uint32_t first, uint32_t vertices);
    void point(GLuint buffer, uint32_t firstVertex);
    size_t drawBlurred();
    float amountOf(size_t blur) const;
    void blur(size_t first, size_t end);
    void begin(Small& small, Vec2 size);
    void drawWhole(const Small& from, int parts = 0, Vec2 spread = {});

    const Shaders::Program& use(int parts);
    const Shaders::Program& use(const Small& from, int parts, Vec2 scale);
    void setBlending(bool blends);
    void setMaterial(const Material& material, const Shaders::Program& program);
    void setStencil(const DrawState& state);
    void setLayer(Stencil step, Stencil before);
    void forgetLayers();

    const Gl& _gl;
    Shaders _shaders;
    Textures _textures;
    Batching _batching;
    Small _small[2];
    Small *_blurred = &_small[0], *_spare = &_small[1];
    Small _kept;
    GLuint _vertices = 0, _quads = 0, _wholeScreen = 0;  // buffers
    Vec2 _screen;
    Renderer::Statistics _counts;

    // What the driver was told last.
    const Shaders::Program* _program = nullptr;
    uint32_t _block = 0;  // the vertex at which indices begin
    bool _blends = false, _testsStencil = false, _cuts = false;
    Stencil _step = Stencil::Test;
    int _layers = 0;  // of fading texts, that have left their numbers in the stencil
};

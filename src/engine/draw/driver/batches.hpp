#pragma once

#include <vector>

#include "engine/draw/detail/draw_list.hpp"
#include "engine/draw/driver/shaders.hpp"
#include "engine/draw/driver/textures.hpp"

// Takes a frame's vertices to the driver in as few calls as their states allow. A new list replaces the last one;
// without one, that is drawn again.
class Batches {
public:
    explicit Batches(const Gl& gl, const Renderer::Options& options);

    void load(const DrawList& list);
    void draw(Vec2 size, const Colour& background, Renderer::Statistics& statistics);
    // Whether a texture of the list was changed since it was drawn.
    bool stale() const;

private:
    void enter(const DrawPiece& batch, Vec2 size);
    void setStencil(const DrawPiece& batch);
    void setLayer(Stencil step, Stencil before);
    void forgetLayers();
    void setMaterial(const Material& material, const Shaders::Program& program);
    void point(uint32_t firstVertex);

    const Gl& _gl;
    Shaders _shaders;
    Textures _textures;
    GLuint _vertices = 0, _quads = 0;
    std::vector<DrawPiece> _batches;
    Renderer::Statistics _counts;
    GLuint _program = 0;
    int _layers = 0;  // of fading texts, that have left their numbers in the stencil
    Stencil _step = Stencil::Test;
};

#include "engine/draw/driver/batches.hpp"

#include <cstddef>

#include "engine/draw/material.hpp"
#include "engine/draw/texture.hpp"

namespace {
constexpr uint32_t blockOfVertices = 65536;  // what an index of two bytes reaches

const void* offset(size_t bytes) {
    return reinterpret_cast<const void*>(bytes);
}

// What is fainter leaves no trace in the stencil. Of a text that fades only what is wholly hidden may stay unpainted,
// and what is nearly solid must not be painted twice.
float leastOpacity(Stencil step) {
    switch (step) {
        case Stencil::Test:
        case Stencil::Around:
            return 0;
        case Stencil::Hide:
            return 0.98f;
        case Stencil::Once:
            return 0.92f;
        default:
            return 0.5f;
    }
}
}  // namespace

Batches::Batches(const Gl& gl, const Renderer::Options& options) : _gl(gl), _shaders(gl), _textures(gl, options) {
    std::vector<uint16_t> indices;
    indices.reserve(blockOfVertices / 4 * 6);
    for (uint32_t first = 0; first < blockOfVertices; first += 4)
        for (uint32_t corner : {0, 1, 2, 0, 2, 3}) indices.push_back(static_cast<uint16_t>(first + corner));
    _gl.GenBuffers(1, &_quads);
    _gl.BindBuffer(GL_ELEMENT_ARRAY_BUFFER, _quads);
    _gl.BufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indices.size() * 2), indices.data(),
                   GL_STATIC_DRAW);
    _gl.GenBuffers(1, &_vertices);
    _gl.BindBuffer(GL_ARRAY_BUFFER, _vertices);
    for (GLuint attribute = 0; attribute < 6; ++attribute) _gl.EnableVertexAttribArray(attribute);
    _gl.Enable(GL_BLEND);
    _gl.BlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    _gl.PixelStorei(GL_PACK_ALIGNMENT, 1);
}

void Batches::load(const DrawList& list) {
    _batches.clear();
    for (const DrawPiece& piece : list.pieces)
        if (piece.vertices > 0 && (_batches.empty() || !_batches.back().join(piece))) _batches.push_back(piece);
    _gl.BufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(list.vertices.size() * sizeof(DrawVertex)),
                   list.vertices.data(), GL_STREAM_DRAW);
}

bool Batches::stale() const {
    for (const DrawPiece& batch : _batches)
        for (const Texture* texture : {batch.picture, batch.field})
            if (texture && Textures::stale(*texture)) return true;
    return false;
}

void Batches::draw(Vec2 size, const Colour& background, Renderer::Statistics& statistics) {
    _counts = {.frames = statistics.frames + 1};
    _program = 0;
    _textures.beginFrame();
    _gl.Viewport(0, 0, static_cast<GLsizei>(size.x), static_cast<GLsizei>(size.y));
    _gl.ClearColor(background.r, background.g, background.b, 1);
    _gl.ColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);  // a mask may have been last
    _gl.Clear(GL_COLOR_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    _layers = 0;

    uint32_t first = 0, block = 0;
    point(0);
    for (const DrawPiece& batch : _batches) {
        enter(batch, size);
        for (uint32_t end = first + batch.vertices; first < end;) {
            if (first >= block + blockOfVertices) point(block = first / blockOfVertices * blockOfVertices);
            uint32_t count = std::min(end, block + blockOfVertices) - first;
            _gl.DrawElements(GL_TRIANGLES, static_cast<GLsizei>(count / 4 * 6), GL_UNSIGNED_SHORT,
                             offset((first - block) / 4 * 6 * 2));
            first += count;
            ++_counts.batches;
        }
    }
    _counts.vertices = static_cast<int>(first);
    _textures.endFrame(_counts);
    statistics = _counts;
}

void Batches::point(uint32_t firstVertex) {
    constexpr GLsizei size = sizeof(DrawVertex);
    size_t start = firstVertex * sizeof(DrawVertex);
    _gl.VertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, size, offset(start + offsetof(DrawVertex, at)));
    _gl.VertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, size, offset(start + offsetof(DrawVertex, uv)));
    _gl.VertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, size, offset(start + offsetof(DrawVertex, colour)));
    _gl.VertexAttribPointer(3, 4, GL_UNSIGNED_BYTE, GL_TRUE, size, offset(start + offsetof(DrawVertex, overlay)));
    _gl.VertexAttribPointer(4, 4, GL_UNSIGNED_BYTE, GL_TRUE, size, offset(start + offsetof(DrawVertex, effects)));
    _gl.VertexAttribPointer(5, 2, GL_FLOAT, GL_FALSE, size, offset(start + offsetof(DrawVertex, slope)));
}

void Batches::enter(const DrawPiece& batch, Vec2 size) {
    int parts = batch.kinds;
    float least = leastOpacity(batch.stencil);
    if (least > 0) parts |= Shaders::Cuts;
    if (batch.material) parts |= Shaders::Covered;
    const Shaders::Program& program = _shaders.get(parts);
    bool isNew = !_counts.shaders || program.name != _program;
    if (isNew) {
        _program = program.name;
        ++_counts.shaders;
        _gl.UseProgram(program.name);
        _gl.Uniform2f(program.scale, 2 / size.x, 2 / size.y);
    }
    if (batch.field)
        _gl.Uniform2f(program.fieldTexel, 1 / static_cast<float>(batch.field->width()),
                      1 / static_cast<float>(batch.field->height()));
    _textures.bind(0, batch.picture);
    _textures.bind(1, batch.field);
    if (batch.material) setMaterial(*batch.material, program);
    if (least > 0) _gl.Uniform1f(program.least, least);
    setStencil(batch);
}

void Batches::setMaterial(const Material& material, const Shaders::Program& program) {
    _textures.bind(2, material.texture().get());
    Vec2 tiling = material.tiling(), shift = material.offset();
    _gl.Uniform4f(program.cover, tiling.x, tiling.y, shift.x, shift.y);
    _gl.Uniform1f(program.coverAmount, material.has("_Scale") ? material.number("_Scale") : 1);
}

// Each layer has a number above all before it, so that nothing has to be wiped out between two of them.
void Batches::setLayer(Stencil step, Stencil before) {
    if (step == Stencil::Hide && before != Stencil::Hide && ++_layers > 255) {
        forgetLayers();
        _layers = 1;
    }
    GLboolean paints = step != Stencil::Hide ? GL_TRUE : GL_FALSE;
    _gl.ColorMask(paints, paints, paints, paints);
    _gl.Enable(GL_STENCIL_TEST);
    _gl.StencilFunc(GL_GREATER, _layers, 255);
    _gl.StencilOp(GL_KEEP, GL_KEEP, step == Stencil::Around ? GL_KEEP : GL_REPLACE);
}

void Batches::forgetLayers() {
    _gl.Clear(GL_STENCIL_BUFFER_BIT);
    _layers = 0;
}

void Batches::setStencil(const DrawPiece& batch) {
    Stencil before = std::exchange(_step, batch.stencil);
    if (batch.stencil >= Stencil::Hide) return setLayer(batch.stencil, before);
    if (_layers > 0 && (batch.masks > 0 || batch.stencil != Stencil::Test)) forgetLayers();
    bool shows = batch.stencil == Stencil::Test;
    GLboolean paints = shows ? GL_TRUE : GL_FALSE;
    _gl.ColorMask(paints, paints, paints, paints);
    if (shows && batch.masks == 0) return _gl.Disable(GL_STENCIL_TEST);
    _gl.Enable(GL_STENCIL_TEST);
    _gl.StencilFunc(GL_EQUAL, batch.masks + (batch.stencil == Stencil::Lower), 255);
    _gl.StencilOp(GL_KEEP, GL_KEEP, shows ? GL_KEEP : batch.stencil == Stencil::Raise ? GL_INCR : GL_DECR);
}

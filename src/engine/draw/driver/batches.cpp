#include "engine/draw/driver/batches.hpp"

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "engine/draw/material.hpp"

namespace {
constexpr uint32_t blockOfVertices = 65536;  // what an index of two bytes reaches
// What is blurred is drawn so small, on any screen: then a step of 1.3 pixels blurs by 7 of the design's 1080 units.
constexpr float blurredRows = 180, blurStep = 1.3f;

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

int shaderFor(const Batch& batch) {
    constexpr int kinds[] = {0, Shaders::Picture, Shaders::Glyphs, Shaders::Backdrop};
    int parts = kinds[static_cast<size_t>(batch.state.kind)];
    if (batch.needs & Recolouring) parts |= Shaders::Recolours;
    if (batch.state.texture && leastOpacity(batch.state.stencil) > 0) parts |= Shaders::Cuts;
    if (batch.state.material) parts |= Shaders::Covered;
    return parts;
}
}  // namespace

Batches::Batches(const Gl& gl, const Renderer::Options& options)
    : _gl(gl), _shaders(gl), _textures(gl, options), _blurred(gl), _halfBlurred(gl) {
    std::vector<uint16_t> indices;
    indices.reserve(blockOfVertices / 4 * 6);
    for (uint32_t first = 0; first < blockOfVertices; first += 4)
        for (uint32_t corner : {0, 1, 2, 0, 2, 3}) indices.push_back(static_cast<uint16_t>(first + corner));
    _gl.GenBuffers(1, &_quads);
    _gl.BindBuffer(GL_ELEMENT_ARRAY_BUFFER, _quads);
    _gl.BufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indices.size() * 2), indices.data(),
                   GL_STATIC_DRAW);
    _gl.GenBuffers(1, &_vertices);
    DrawVertex corners[4] = {};
    for (int i = 0; i < 4; ++i) corners[i].at = {i == 1 || i == 2 ? 1.f : 0, i >= 2 ? 1.f : 0}, corners[i].colour = ~0u;
    _gl.GenBuffers(1, &_wholeScreen);
    _gl.BindBuffer(GL_ARRAY_BUFFER, _wholeScreen);
    _gl.BufferData(GL_ARRAY_BUFFER, sizeof corners, corners, GL_STATIC_DRAW);
    for (GLuint attribute = 0; attribute < 6; ++attribute) _gl.EnableVertexAttribArray(attribute);
    _gl.BlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    _gl.PixelStorei(GL_PACK_ALIGNMENT, 1);
}

void Batches::load(const DrawList& list, Vec2 screen) {
    _screen = screen;
    _batching.sort(list, screen);
    const std::vector<DrawVertex>& vertices = _batching.vertices();
    point(_vertices, 0);
    _gl.BufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(vertices.size() * sizeof(DrawVertex)), vertices.data(),
                   GL_STREAM_DRAW);
}

bool Batches::stale() const {
    return std::ranges::any_of(_batching.batches(), [](const Batch& batch) {
        return batch.state.texture && Textures::stale(*batch.state.texture);
    });
}

void Batches::draw(const Surface& surface, const Rect& stage, const Colour& background,
                   Renderer::Statistics& statistics) {
    _counts = {.frames = statistics.frames + 1};
    _program = nullptr;
    _textures.beginFrame();
    _gl.ClearColor(background.r, background.g, background.b, 1);

    const std::vector<Batch>& batches = _batching.batches();
    auto blurs = [&](size_t i) { return i < batches.size() && batches[i].state.kind == DrawKind::Blur; };
    size_t first = _batching.firstSharp();
    if (blurs(first)) blurBefore(first);  // a phone pays for coming back to a surface that it has begun
    surface.use(stage);
    clear();
    for (size_t i = first; i < batches.size(); ++i) {
        if (i > first && blurs(i)) {
            blurBefore(i);
            surface.use(stage);
        }
        draw(batches[i]);
        _counts.fills += batches[i].pixels / (_screen.x * _screen.y);
    }
    _textures.endFrame(_counts);
    statistics = _counts;
}

void Batches::clear() {
    setStencil({});
    _gl.Clear(GL_COLOR_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    _layers = 0;
}

void Batches::draw(const Batch& batch) {
    const DrawState& state = batch.state;
    int parts = shaderFor(batch);
    const Shaders::Program& program = use(parts);
    if (state.material) setMaterial(*state.material, program);
    if (state.texture)
        _textures.bind(0, *state.texture,
                       batch.needs & SmallCopies ? Textures::Copies::Smaller : Textures::Copies::Own);
    if (state.kind == DrawKind::Blur) _textures.bind(0, _blurred.texture());
    if (parts & Shaders::Cuts) _gl.Uniform1f(program.least, leastOpacity(state.stencil));
    setBlending(batch.needs & Blending);
    setStencil(state);
    drawQuads(batch.first, batch.vertices);
}

// A blur among what is blurred would make no difference that one sees.
void Batches::blurBefore(size_t end) {
    Vec2 size{std::clamp(std::round(blurredRows * _screen.x / _screen.y), 1.f, 1024.f), blurredRows};
    _textures.bind(0, 0);
    for (Surface* surface : {&_blurred, &_halfBlurred})
        surface->resize(static_cast<int>(size.x), static_cast<int>(size.y));
    int layers = _layers;
    _blurred.use();
    clear();
    for (size_t i = 0; i < end; ++i) {
        Batch batch = _batching.batches()[i];
        batch.needs |= SmallCopies;
        if (batch.state.kind != DrawKind::Blur) draw(batch);
    }
    _layers = layers;

    setBlending(false);
    setStencil({});
    point(_wholeScreen, 0);
    spread(_blurred, _halfBlurred, {blurStep / size.x, 0});
    spread(_halfBlurred, _blurred, {0, blurStep / size.y});
    point(_vertices, 0);
}

void Batches::spread(const Surface& from, const Surface& to, Vec2 step) {
    to.use();
    const Shaders::Program& program = use(Shaders::Backdrop | Shaders::Spreads);
    _gl.Uniform2f(program.scale, 2, 2);
    _gl.Uniform2f(program.spread, step.x, step.y);
    _textures.bind(0, from.texture());
    drawQuads(0, 4);
}

void Batches::drawQuads(uint32_t first, uint32_t vertices) {
    for (uint32_t end = first + vertices; first < end;) {
        uint32_t block = first / blockOfVertices * blockOfVertices;
        if (block != _block) point(_vertices, block);
        uint32_t count = std::min(end, block + blockOfVertices) - first;
        _gl.DrawElements(GL_TRIANGLES, static_cast<GLsizei>(count / 4 * 6), GL_UNSIGNED_SHORT,
                         offset((first - block) / 4 * 6 * 2));
        first += count;
        ++_counts.batches;
    }
    _counts.vertices += static_cast<int>(vertices);
}

void Batches::point(GLuint buffer, uint32_t firstVertex) {
    _gl.BindBuffer(GL_ARRAY_BUFFER, buffer);
    _block = firstVertex;
    constexpr GLsizei size = sizeof(DrawVertex);
    size_t start = firstVertex * sizeof(DrawVertex);
    _gl.VertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, size, offset(start + offsetof(DrawVertex, at)));
    _gl.VertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, size, offset(start + offsetof(DrawVertex, uv)));
    _gl.VertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, size, offset(start + offsetof(DrawVertex, colour)));
    _gl.VertexAttribPointer(3, 4, GL_UNSIGNED_BYTE, GL_TRUE, size, offset(start + offsetof(DrawVertex, overlay)));
    _gl.VertexAttribPointer(4, 4, GL_UNSIGNED_BYTE, GL_TRUE, size, offset(start + offsetof(DrawVertex, effects)));
    _gl.VertexAttribPointer(5, 2, GL_FLOAT, GL_FALSE, size, offset(start + offsetof(DrawVertex, slope)));
}

const Shaders::Program& Batches::use(int parts) {
    const Shaders::Program& program = _shaders.get(parts);
    if (std::exchange(_program, &program) == &program) return program;
    ++_counts.shaders;
    _gl.UseProgram(program.name);
    _gl.Uniform2f(program.scale, 2 / _screen.x, 2 / _screen.y);
    return program;
}

void Batches::setBlending(bool blends) {
    if (std::exchange(_blends, blends) != blends) (blends ? _gl.Enable : _gl.Disable)(GL_BLEND);
}

void Batches::setMaterial(const Material& material, const Shaders::Program& program) {
    _textures.bind(1, *material.texture(), Textures::Copies::Smaller);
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

void Batches::setStencil(const DrawState& state) {
    bool tests = state.masks > 0 || state.stencil != Stencil::Test;
    if (!std::exchange(_testsStencil, tests) && !tests) return;
    Stencil before = std::exchange(_step, state.stencil);
    if (state.stencil >= Stencil::Hide) return setLayer(state.stencil, before);
    if (_layers > 0 && tests) forgetLayers();
    bool shows = state.stencil == Stencil::Test;
    GLboolean paints = shows ? GL_TRUE : GL_FALSE;
    _gl.ColorMask(paints, paints, paints, paints);
    if (!tests) return _gl.Disable(GL_STENCIL_TEST);
    _gl.Enable(GL_STENCIL_TEST);
    _gl.StencilFunc(GL_EQUAL, state.masks + (state.stencil == Stencil::Lower), 255);
    _gl.StencilOp(GL_KEEP, GL_KEEP, shows ? GL_KEEP : state.stencil == Stencil::Raise ? GL_INCR : GL_DECR);
}

#include "engine/draw/driver/batches.hpp"

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "engine/draw/material.hpp"

namespace {
constexpr uint32_t blockOfVertices = 65536;  // what an index of two bytes reaches
// What is blurred is drawn so small, on any screen: then a step of 1.3 pixels blurs by 7 of the design's 1080 units.
// While a blur comes or goes, it is drawn larger.
constexpr float blurredRows = 180, mostRows = 400, blurStep = 1.3f;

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
    constexpr int kinds[] = {0, Shaders::Picture, Shaders::Glyphs};
    int parts = kinds[static_cast<size_t>(batch.state.kind)];
    if (batch.needs & Recolouring) parts |= Shaders::Recolours;
    if (batch.state.texture && leastOpacity(batch.state.stencil) > 0) parts |= Shaders::Cuts;
    if (batch.state.material) parts |= Shaders::Covered;
    return parts;
}
}  // namespace

Batches::Batches(const Gl& gl, const Renderer::Options& options)
    : _gl(gl), _shaders(gl), _textures(gl, options), _small{Small(gl), Small(gl)}, _kept(gl) {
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

    // First, since a phone pays for coming back to a surface that it has begun.
    size_t first = drawBlurred();
    surface.use(stage);
    clear();
    if (first > 0) {
        const Batch& backdrop = _batching.batches()[first - 1];
        use(*_blurred, 0, {2 / _screen.x, 2 / _screen.y});
        drawQuads(backdrop.first, backdrop.vertices);
        _counts.fills += backdrop.pixels / (_screen.x * _screen.y);
    }
    for (size_t i = first; i < _batching.batches().size(); ++i) {
        const Batch& batch = _batching.batches()[i];
        cutTo(batch, stage);
        draw(batch);
        _counts.fills += batch.pixels / (_screen.x * _screen.y);
    }
    cutTo({}, stage);
    _textures.endFrame(_counts);
    for (const Small& small : _small)
        _counts.textureBytes += static_cast<size_t>(small.surface.size().x * small.surface.size().y) * 5;
    statistics = _counts;
}

// What has been drawn with may have ended since; the next list has to be loaded anew.
void Batches::keep(Vec2 size, const Colour& background) {
    _batching.leaveOut([this](const Batch& batch) {
        return batch.state.material || (batch.state.texture && !_textures.holds(batch.state.texture));
    });
    _kept.size = size;
    _kept.surface.resize(static_cast<int>(size.x), static_cast<int>(size.y));
    Renderer::Statistics ofNobody;
    draw(_kept.surface, Rect::at({}, size), background, ofNobody);
}

void Batches::drawKept(float opacity) {
    use(_kept, 0, {2, 2});
    setBlending(true);
    _gl.BlendColor(0, 0, 0, opacity);
    _gl.BlendFunc(GL_CONSTANT_ALPHA, GL_ONE_MINUS_CONSTANT_ALPHA);
    point(_wholeScreen, 0);
    drawQuads(0, 4);
    point(_vertices, 0);
    _gl.BlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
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
    if (parts & Shaders::Cuts) _gl.Uniform1f(program.least, leastOpacity(state.stencil));
    // While a picture is on its way, what lies behind it shows.
    setBlending(batch.needs & Blending || (state.texture && Textures::stale(*state.texture)));
    setStencil(state);
    drawQuads(batch.first, batch.vertices);
}

void Batches::cutTo(const Batch& batch, const Rect& stage) {
    if (std::exchange(_cuts, batch.cut) != batch.cut) (batch.cut ? _gl.Enable : _gl.Disable)(GL_SCISSOR_TEST);
    if (!batch.cut) return;
    auto x = static_cast<GLint>(std::floor(batch.shown.x)), y = static_cast<GLint>(std::floor(batch.shown.y));
    _gl.Scissor(static_cast<GLint>(stage.x) + x, static_cast<GLint>(stage.y) + y,
                static_cast<GLint>(std::ceil(batch.shown.endX())) - x,
                static_cast<GLint>(std::ceil(batch.shown.endY())) - y);
}

// Draws all that is seen through a blur; gives the first batch that is not. Behind a complete blur another would make
// no difference that one sees.
size_t Batches::drawBlurred() {
    const std::vector<uint32_t>& blurs = _batching.blurs();
    size_t next = blurs.size();
    while (next > 0 && (next == blurs.size() || amountOf(blurs[next]) < 1)) --next;
    size_t first = 0;
    for (; next < blurs.size(); first = blurs[next++] + 1) blur(first, blurs[next]);
    return first;
}

float Batches::amountOf(size_t blur) const {
    return static_cast<float>(_batching.vertices()[_batching.batches()[blur].first].colour >> 24) / 255;
}

// A faint blur is only a picture that is smaller than the screen.
void Batches::blur(size_t first, size_t end) {
    float amount = amountOf(end), rows = 1 / std::lerp(1 / mostRows, 1 / blurredRows, amount);
    Vec2 size{std::clamp(std::round(rows * _screen.x / _screen.y), 1.f, 2048.f), std::round(rows)};
    float share = size.x * size.y / (_screen.x * _screen.y);
    _textures.bind(0, 0);
    begin(*_spare, size);
    clear();
    if (first > 0) drawWhole(*_blurred);
    for (size_t i = first; i < end; ++i) {
        Batch batch = _batching.batches()[i];
        if (batch.state.kind == DrawKind::Blur) continue;
        batch.needs |= SmallCopies;
        draw(batch);
        _counts.fills += batch.pixels / (_screen.x * _screen.y) * share;
    }
    float spread = blurStep * std::min((amount - 0.25f) * 2, 1.f);
    if (spread > 0) {
        begin(*_blurred, size);
        drawWhole(*_spare, Shaders::Spreads, {spread, 0});
        begin(*_spare, size);
        drawWhole(*_blurred, Shaders::Spreads, {0, spread});
    }
    _counts.fills += share * static_cast<float>((first > 0 ? 1 : 0) + (spread > 0 ? 2 : 0));
    std::swap(_blurred, _spare);
}

void Batches::begin(Small& small, Vec2 size) {
    small.size = size;
    float across = std::min(std::ceil(mostRows * _screen.x / _screen.y), 2048.f);
    small.surface.resize(static_cast<int>(std::max(across, size.x)), static_cast<int>(mostRows));
    small.surface.use(Rect::at({}, size));
}

// Over all that is drawn on.
void Batches::drawWhole(const Small& from, int parts, Vec2 spread) {
    const Shaders::Program& program = use(from, parts, {2, 2});
    Vec2 held = from.surface.size();
    _gl.Uniform2f(program.spread, spread.x / held.x, spread.y / held.y);
    point(_wholeScreen, 0);
    drawQuads(0, 4);
    point(_vertices, 0);
}

// What is drawn next is a window through which it shows.
const Shaders::Program& Batches::use(const Small& from, int parts, Vec2 scale) {
    Vec2 held = from.surface.size();
    const Shaders::Program& program = use(Shaders::Backdrop | parts);
    _gl.Uniform2f(program.scale, scale.x, scale.y);
    _gl.Uniform2f(program.part, from.size.x / held.x, from.size.y / held.y);
    _gl.Uniform2f(program.edge, (from.size.x - 0.5f) / held.x, (from.size.y - 0.5f) / held.y);
    setBlending(false);
    setStencil({});
    _textures.bind(0, from.surface.texture());
    return program;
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

#include "engine/draw/renderer.hpp"

#include <SDL2/SDL.h>

#include "base/log/log.hpp"
#include "engine/draw/driver/batches.hpp"
#include "engine/draw/paint/draw_order.hpp"
#include "engine/draw/paint/painter.hpp"
#include "engine/scene/scene.hpp"

namespace {
// The process has one screen, whatever world is drawn on it.
Renderer* only = nullptr;
}  // namespace

struct Renderer::Driver {
    bool started = false;
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    Gl gl = Gl::idle();
    std::unique_ptr<Batches> batches;
    Painter painter;
    Statistics statistics;
    int width = 0, height = 0;
    GLuint frame = 0, colours = 0, stencil = 0;  // drawn on when there is no window to see
    bool stands = false;                         // what was drawn last is still right
    bool isNew = false;                          // and not on the screen yet

    ~Driver() {
        batches.reset();
        if (context) SDL_GL_DeleteContext(context);
        if (window) SDL_DestroyWindow(window);
        if (started) SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }
    bool openWindow(const Options& options);
    void makeFrame();
};

bool Renderer::Driver::openWindow(const Options& options) {
    bool hidden = options.target == Target::Offscreen;
    if (hidden && !SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    started = SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
    if (!started) return false;
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
    Uint32 flags = SDL_WINDOW_OPENGL | (hidden ? SDL_WINDOW_HIDDEN : SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                              hidden ? 64 : options.width, hidden ? 64 : options.height, flags);
    context = window ? SDL_GL_CreateContext(window) : nullptr;
    if (!context) return false;
    if (!gl.load(SDL_GL_GetProcAddress)) return SDL_SetError("the driver lacks a function of OpenGL ES 2") == 0;
    SDL_GL_SetSwapInterval(options.waitsForScreen && !hidden);
    if (hidden) makeFrame();
    return true;
}

void Renderer::Driver::makeFrame() {
    gl.DeleteFramebuffers(1, &frame);
    gl.DeleteTextures(1, &colours);
    gl.DeleteRenderbuffers(1, &stencil);
    gl.GenFramebuffers(1, &frame);
    gl.BindFramebuffer(GL_FRAMEBUFFER, frame);
    gl.GenTextures(1, &colours);
    gl.ActiveTexture(GL_TEXTURE0);
    gl.BindTexture(GL_TEXTURE_2D, colours);
    gl.TexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    gl.FramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, colours, 0);
    gl.GenRenderbuffers(1, &stencil);
    gl.BindRenderbuffer(GL_RENDERBUFFER, stencil);
    gl.RenderbufferStorage(GL_RENDERBUFFER, GL_STENCIL_INDEX8, width, height);
    gl.FramebufferRenderbuffer(GL_FRAMEBUFFER, GL_STENCIL_ATTACHMENT, GL_RENDERBUFFER, stencil);
}

Renderer::Renderer() : _driver(std::make_unique<Driver>()) {}

Renderer::~Renderer() {
    if (only == this) only = nullptr;
}

Renderer* Renderer::current() {
    return only;
}

std::unique_ptr<Renderer> Renderer::open(const Options& options) {
    std::unique_ptr<Renderer> made(new Renderer);
    Driver& driver = *made->_driver;
    driver.width = options.width;
    driver.height = options.height;
    if (options.target != Target::Nowhere && !driver.openWindow(options)) {
        Log::error(std::string("nothing to draw on: ") + SDL_GetError());
        return nullptr;
    }
    driver.batches = std::make_unique<Batches>(driver.gl, options);
    only = made.get();
    return made;
}

SDL_Window* Renderer::window() const {
    return _driver->window;
}

Vec2 Renderer::size() const {
    int width = _driver->width, height = _driver->height;
    if (_driver->window && !_driver->frame) SDL_GL_GetDrawableSize(_driver->window, &width, &height);
    return {static_cast<float>(width), static_cast<float>(height)};
}

void Renderer::resize(int width, int height) {
    _driver->width = width;
    _driver->height = height;
    _driver->stands = false;
    if (_driver->frame)
        _driver->makeFrame();
    else if (_driver->window)
        SDL_SetWindowSize(_driver->window, width, height);
}

void Renderer::refresh() {
    _driver->stands = false;
}

void Renderer::draw(Scene& scene) {
    DrawOrder& order = DrawOrder::current();
    order.collect(scene.root());
    Painter& painter = _driver->painter;
    painter.begin();
    for (const DrawOrder::Entry& entry : order.entries()) {
        const Inherited& inherited = order.inherited(entry);
        if (entry.kind == DrawOrder::Entry::Shows)
            painter.draw(entry.graphic(), inherited);
        else
            painter.mask(entry.mask(), inherited,
                         entry.kind == DrawOrder::Entry::MaskOn ? Stencil::Raise : Stencil::Lower);
    }
    if (painter.end()) {
        _driver->batches->load(painter.list());
        _driver->stands = false;
    }
    if (_driver->stands && !_driver->batches->stale()) return;
    _driver->batches->draw(size(), background, _driver->statistics);
    _driver->stands = _driver->isNew = true;
}

bool Renderer::show() {
    if (!std::exchange(_driver->isNew, false)) return false;
    if (_driver->frame)
        _driver->gl.Finish();
    else if (_driver->window)
        SDL_GL_SwapWindow(_driver->window);
    return true;
}

Picture Renderer::read() {
    return read(Rect::at({}, size()));
}

Picture Renderer::read(const Rect& part) {
    Rect inside = part.common(Rect::at({}, size()));
    Picture picture(static_cast<int>(inside.width), static_cast<int>(inside.height));
    if (picture.empty()) return picture;
    _driver->gl.ReadPixels(static_cast<GLint>(inside.x), static_cast<GLint>(inside.y), picture.width, picture.height,
                           GL_RGBA, GL_UNSIGNED_BYTE, picture.bytes.data());
    // The driver's rows go from the bottom up.
    for (int top = 0, bottom = picture.height - 1; top < bottom; ++top, --bottom)
        std::swap_ranges(picture.at(0, top), picture.at(0, top) + picture.width * 4, picture.at(0, bottom));
    return picture;
}

const Renderer::Statistics& Renderer::statistics() const {
    return _driver->statistics;
}

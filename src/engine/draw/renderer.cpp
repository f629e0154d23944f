#include "engine/draw/renderer.hpp"

#include <cmath>

#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "engine/draw/driver/batches.hpp"
#include "engine/draw/driver/screen.hpp"
#include "engine/draw/paint/draw_order.hpp"
#include "engine/draw/paint/painter.hpp"
#include "engine/scene/scene.hpp"

namespace {
// The process has one screen, whatever world is drawn on it.
Renderer* only = nullptr;

constexpr double dissolvingTakes = 0.2;
}  // namespace

struct Renderer::Driver {
    std::unique_ptr<Screen> screen;  // none when it draws nowhere
    Gl gl = Gl::idle();
    std::unique_ptr<Batches> batches;
    Painter painter;
    Statistics statistics;
    Options options;
    Surface surface{gl};
    Rect loadedFor;         // the stage
    bool stands = false;    // what was drawn last is still right
    bool isNew = false;     // and not on the screen yet
    bool gone = false;      // the browser has taken the driver away
    int withheld = 0;       // frames since the last one to be shown, as pictures were missing
    double dissolving = 0;  // seconds to come

    void dissolve();

    bool openScreen();
    void makeBatches();
    Vec2 wholeSize() const;
    Rect stage() const;  // the screen between its bars
    Picture read(const Rect& part) const;
};

bool Renderer::Driver::openScreen() {
    std::string why;
    screen = Screen::open(options, why);
    if (screen && !screen->load(gl)) {
        why = "the driver lacks a function of OpenGL ES 2";
        screen.reset();
    }
    if (!screen) Log::error("nothing to draw on: " + why);
    if (screen && options.target == Target::Offscreen) surface.resize(options.width, options.height);
    return screen != nullptr;
}

// Anew when the driver has lost the old ones, and with them every texture.
void Renderer::Driver::makeBatches() {
    batches = nullptr;
    batches = std::make_unique<Batches>(gl, options);
    loadedFor = {};
}

Vec2 Renderer::Driver::wholeSize() const {
    Vec2 size{static_cast<float>(options.width), static_cast<float>(options.height)};
    if (screen && surface.isWindow()) size = screen->size();
    return {std::max(size.x, 1.f), std::max(size.y, 1.f)};
}

Rect Renderer::Driver::stage() const {
    Vec2 whole = wholeSize(), size = whole;
    if (whole.x > whole.y * options.widest) size.x = std::ceil(whole.y * options.widest);
    if (whole.x < whole.y * options.narrowest) size.y = std::ceil(whole.x / options.narrowest);
    return Rect::at({std::floor((whole.x - size.x) / 2), std::floor((whole.y - size.y) / 2)}, size);
}

Picture Renderer::Driver::read(const Rect& part) const {
    Picture picture(static_cast<int>(part.width), static_cast<int>(part.height));
    if (picture.empty()) return picture;
    gl.ReadPixels(static_cast<GLint>(part.x), static_cast<GLint>(part.y), picture.width, picture.height, GL_RGBA,
                  GL_UNSIGNED_BYTE, picture.bytes.data());
    // The driver's rows go from the bottom up.
    for (int top = 0, bottom = picture.height - 1; top < bottom; ++top, --bottom)
        std::swap_ranges(picture.at(0, top), picture.at(0, top) + picture.width * 4, picture.at(0, bottom));
    return picture;
}

void Renderer::Driver::dissolve() {
    batches->drawKept(static_cast<float>(dissolving / dissolvingTakes));
    constexpr double longestStep = 0.05;  // else it would be over when what opens has taken long to make
    if (isNew) dissolving = std::max(dissolving - std::min(Clock::current().frameTime(), longestStep), 0.);
    stands = false;
    if (dissolving > 0) return;
    batches->forgetKept();
    surface.use();  // for whoever reads it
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
    driver.options = options;
    if (options.target != Target::Nowhere && !driver.openScreen()) return nullptr;
    driver.makeBatches();
    only = made.get();
    return made;
}

SDL_Window* Renderer::window() const {
    return _driver->screen ? _driver->screen->window() : nullptr;
}

Vec2 Renderer::size() const {
    return _driver->stage().size();
}

Vec2 Renderer::toScreen(Vec2 inWindow) const {
    return Vec2{inWindow.x, 1 - inWindow.y} * _driver->wholeSize() - _driver->stage().position();
}

void Renderer::resize(int width, int height) {
    _driver->options.width = width;
    _driver->options.height = height;
    _driver->stands = false;
    if (!_driver->surface.isWindow())
        _driver->surface.resize(width, height);
    else if (_driver->screen)
        _driver->screen->resize(width, height);
}

void Renderer::refresh() {
    _driver->stands = false;
}

bool Renderer::gone() const {
    return _driver->screen && _driver->screen->gone();
}

void Renderer::draw(Scene& scene) {
    Screen::Driver state = _driver->screen ? _driver->screen->driver() : Screen::Driver::Stands;
    _driver->gone = state == Screen::Driver::Gone;
    if (_driver->gone) return _driver->batches.reset();
    if (state == Screen::Driver::Back) _driver->makeBatches();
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
    Rect stage = _driver->stage();
    if (painter.end() || stage != _driver->loadedFor) {
        _driver->batches->load(painter.list(), stage.size());
        _driver->loadedFor = stage;
        _driver->stands = false;
    }
    if (_driver->stands && !_driver->batches->stale()) return;
    _driver->batches->draw(_driver->surface, stage, background, _driver->statistics);
    _driver->stands = true;
    // While pages of pictures are read the last frame stays, but not for long: then they may pop in.
    constexpr int mostWithheld = 8;
    _driver->withheld = _driver->batches->complete() ? 0 : _driver->withheld + 1;
    _driver->isNew = _driver->withheld == 0 || _driver->withheld > mostWithheld;
    if (_driver->dissolving > 0) _driver->dissolve();
}

void Renderer::dissolve() {
    if (!only) return;
    Driver& driver = *only->_driver;
    // What is there for a few frames between two screens is not kept: it would flash up.
    bool hasBegun = driver.dissolving > dissolvingTakes / 2;
    if (hasBegun || driver.gone || driver.loadedFor == Rect{}) return;
    driver.batches->keep(driver.loadedFor.size(), only->background);
    driver.loadedFor = {};
    driver.surface.use();  // for whoever reads it
    driver.dissolving = dissolvingTakes;
}

bool Renderer::shows() const {
    return !_driver->gone;
}

void Renderer::show() {
    if (!std::exchange(_driver->isNew, false)) return;
    if (!_driver->surface.isWindow())
        _driver->gl.Finish();
    else if (_driver->screen)
        _driver->screen->show();
}

Picture Renderer::read() {
    return _driver->read(Rect::at({}, _driver->wholeSize()));
}

Picture Renderer::read(const Rect& part) {
    Rect stage = _driver->stage();
    return _driver->read(part.moved(stage.position()).common(stage));
}

const Renderer::Statistics& Renderer::statistics() const {
    return _driver->statistics;
}

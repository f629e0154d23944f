/*
 * Opens a WebGL 2 context on the page's canvas and passes on when the browser takes that context
 * away or gives it back. The browser's events only write `_driver`, which `driver()` and `gone()`
 * read later. `open` hands out a screen only once its context is current, since GL calls go to the
 * current one.
 */
#include "engine/draw/driver/screen.hpp"

#include <emscripten/html5.h>

namespace {
constexpr const char* canvas = "#canvas";

// The page's canvas, which has its context from page.js. The page sizes it; the browser shows what was drawn when the
// frame is over.
class CanvasScreen : public Screen {
public:
    ~CanvasScreen() override { emscripten_webgl_destroy_context(_context); }

    bool start() {
        EmscriptenWebGLContextAttributes wanted;
        emscripten_webgl_init_context_attributes(&wanted);
        wanted.majorVersion = 2;  // the first one resamples most pictures
        _context = emscripten_webgl_create_context(canvas, &wanted);
        // Both callbacks get `this`, so the object must keep its address: `open` makes it on the
        // heap before it starts it.
        emscripten_set_webglcontextlost_callback(canvas, this, false, change<Driver::Gone>);
        emscripten_set_webglcontextrestored_callback(canvas, this, false, change<Driver::Back>);
        // A handle of zero or less means that no context was made.
        return _context > 0 && emscripten_webgl_make_context_current(_context) == EMSCRIPTEN_RESULT_SUCCESS;
    }

    // Tells of a return once: the first call after it gives Back and leaves Stands. Gone stays
    // until the context is restored.
    Driver driver() override { return _driver == Driver::Back ? std::exchange(_driver, Driver::Stands) : _driver; }

    bool gone() const override { return _driver == Driver::Gone; }

    bool load(Gl& gl) override { return gl.load(emscripten_webgl_get_proc_address); }
    Vec2 size() const override {
        int width = 0, height = 0;
        emscripten_get_canvas_element_size(canvas, &width, &height);
        return {static_cast<float>(width), static_cast<float>(height)};
    }
    void resize(int width, int height) override { emscripten_set_canvas_element_size(canvas, width, height); }
    void show() override {}

private:
    template <Driver now>
    static EM_BOOL change(int, const void*, void* screen) {
        static_cast<CanvasScreen*>(screen)->_driver = now;
        return true;  // what was lost is wanted back
    }

    Driver _driver = Driver::Stands;
    EMSCRIPTEN_WEBGL_CONTEXT_HANDLE _context = 0;
};
}  // namespace

std::unique_ptr<Screen> Screen::open(const Renderer::Options&, std::string& why) {
    auto screen = std::make_unique<CanvasScreen>();
    if (screen->start()) return screen;
    why = "the browser has no WebGL 2";
    return nullptr;
}

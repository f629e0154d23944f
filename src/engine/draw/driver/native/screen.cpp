#include "engine/draw/driver/screen.hpp"

#include <SDL2/SDL.h>

namespace {
// As large as wished, or in the same shape as large as the desktop has room for.
SDL_Point fitDesktop(int width, int height) {
    constexpr int titleBar = 36;  // nobody knows it before the window stands, which is centred without it
    SDL_Rect room;
    if (SDL_GetDisplayUsableBounds(0, &room) != 0) return {width, height};
    float fit = std::min({1.f, static_cast<float>(room.w) / static_cast<float>(width),
                          static_cast<float>(room.h - 2 * titleBar) / static_cast<float>(height)});
    return {static_cast<int>(static_cast<float>(width) * fit), static_cast<int>(static_cast<float>(height) * fit)};
}

class WindowScreen : public Screen {
public:
    ~WindowScreen() override {
        if (_context) SDL_GL_DeleteContext(_context);
        if (_window) SDL_DestroyWindow(_window);
        if (_started) SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    bool start(const Renderer::Options& options) {
        bool hidden = options.target == Renderer::Target::Offscreen;
        if (hidden && !SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        SDL_SetHint(SDL_HINT_APP_NAME, options.title.c_str());  // by which a desktop names who keeps it awake
        _started = SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
        if (!_started) return false;
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
        SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
        Uint32 flags =
            SDL_WINDOW_OPENGL | (hidden ? SDL_WINDOW_HIDDEN : SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
        SDL_Point size = hidden ? SDL_Point{64, 64} : fitDesktop(options.width, options.height);
        _window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.x,
                                   size.y, flags);
        _context = _window ? SDL_GL_CreateContext(_window) : nullptr;
        if (_context) SDL_GL_SetSwapInterval(options.waitsForScreen && !hidden);
        return _context != nullptr;
    }

    bool load(Gl& gl) override { return gl.load(SDL_GL_GetProcAddress); }
    Vec2 size() const override {
        int width = 0, height = 0;
        SDL_GL_GetDrawableSize(_window, &width, &height);
        return {static_cast<float>(width), static_cast<float>(height)};
    }
    void resize(int width, int height) override { SDL_SetWindowSize(_window, width, height); }
    void show() override { SDL_GL_SwapWindow(_window); }
    SDL_Window* window() const override { return _window; }

private:
    bool _started = false;
    SDL_Window* _window = nullptr;
    SDL_GLContext _context = nullptr;
};
}  // namespace

std::unique_ptr<Screen> Screen::open(const Renderer::Options& options, std::string& why) {
    auto screen = std::make_unique<WindowScreen>();
    if (screen->start(options)) return screen;
    why = SDL_GetError();
    return nullptr;
}

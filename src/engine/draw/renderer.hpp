#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "base/geometry/colour.hpp"
#include "base/geometry/vec2.hpp"
#include "engine/assets/picture.hpp"

class Scene;
struct SDL_Window;

// Shows the scene: in a window, or on a picture that nobody sees but tests and whoever asks for it. There is one at a
// time; the game also runs without any.
class Renderer {
public:
    enum class Target {
        Window,
        Offscreen,
        Nowhere,  // does all the work but the driver's, to measure it
    };
    struct Options {
        Target target = Target::Window;
        int width = 1280, height = 720;  // pixels; a window may turn out otherwise
        // Width to height: what a window has beyond these proportions becomes bars beside the screen.
        float narrowest = 0, widest = 1000;
        std::string title;
        bool waitsForScreen = true;        // `show` then keeps the screen's pace
        size_t textureBudget = 144 << 20;  // bytes; only what one frame shows, or cannot be read again, may pass it
        int largestTexture = 8192;         // side in pixels, unless the device has less; larger ones are scaled down
    };
    // None, with a log line, when there is no screen or no driver for it.
    static std::unique_ptr<Renderer> open(const Options& options);
    static Renderer* current();
    ~Renderer();

    SDL_Window* window() const;  // none when it draws nowhere
    Vec2 size() const;           // of the screen, in pixels, as they are now
    // The screen's pixel at a place in the window, given as 0 to 1 from its upper left corner.
    Vec2 toScreen(Vec2 inWindow) const;
    void resize(int width, int height);
    Colour background = Colour::hex(0x23103a);

    // Draws the scene as it is now. An unchanged frame costs next to nothing, since the last one still stands.
    void draw(Scene& scene);
    // Puts what was drawn on the screen, when it is new.
    void show();
    bool shows() const;  // not while a browser has taken the driver away
    // Before most of the screen changes at once: what was drawn last then fades away over what is drawn from now on.
    static void dissolve();
    // The window was covered or resized: draw anew though nothing has changed.
    void refresh();

    // A browser has taken the canvas away, mostly for a moment: nobody sees the game.
    bool gone() const;

    // What was drawn last, with any bars; a part of the screen in pixels from its lower left corner.
    Picture read();
    Picture read(const Rect& part);

    struct Statistics {
        int frames = 0;  // drawn; the rest is of the last one
        int batches = 0;
        int vertices = 0;
        float fills = 0;          // how often the screen's pixels are filled
        int textures = 0;         // bound
        int shaders = 0;          // changed
        size_t textureBytes = 0;  // that the driver holds
    };
    const Statistics& statistics() const;

private:
    Renderer();
    struct Driver;
    std::unique_ptr<Driver> _driver;
};

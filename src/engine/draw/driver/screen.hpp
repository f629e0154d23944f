#pragma once

#include "engine/draw/driver/gl.hpp"
#include "engine/draw/renderer.hpp"

// Where the driver's picture goes: a window, a hidden one that only serves to have a driver, or the canvas of a page.
class Screen {
public:
    static std::unique_ptr<Screen> open(const Renderer::Options& options, std::string& why);  // none, and the reason

    virtual ~Screen() = default;
    virtual bool load(Gl& gl) = 0;  // false when the driver lacks something
    virtual Vec2 size() const = 0;  // in pixels
    virtual void resize(int width, int height) = 0;
    virtual void show() = 0;
    // A browser may take the driver away for a while, with all that it held. "Back" is told once.
    enum class Driver { Stands, Gone, Back };
    virtual Driver driver() { return Driver::Stands; }
    virtual bool gone() const { return false; }
    virtual SDL_Window* window() const { return nullptr; }
};

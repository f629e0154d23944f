#include "app/native/desktop_services.hpp"

#include <SDL.h>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/run/frame_loop.hpp"
#include "services/practice/practice_pages.hpp"

namespace {
PerWorld<bool> anew;
}

bool DesktopServices::beginsAnew() {
    return *anew;
}

// SDL hands the address to the system's opener as one argument, not to a shell. Without a window nobody could see it.
void DesktopServices::begin(int id, std::string_view service, std::string_view operation, const Map& arguments) {
    Renderer* screen = Renderer::current();
    std::string address(arguments["address"].text());
    if (service == "device" && operation == "openAddress" && screen && screen->window() &&
        !PracticePages::has(address)) {
        if (SDL_OpenURL(address.c_str()) != 0) Log::warning("No browser opens " + address);
    }
    if (service == "device" && operation == "beginAnew") {
        *anew = true;
        FrameLoop::current().quit();
    }
    PracticeServices::begin(id, service, operation, arguments);
}

#include "app/native/desktop.hpp"

#include <SDL.h>

#include "engine/draw/sprite.hpp"
#include "engine/platform/profile.hpp"

void readSystemLanguage() {
    PlatformProfile& profile = PlatformProfile::current();
    SDL_Locale* locales = SDL_GetPreferredLocales();
    for (SDL_Locale* locale = locales; locale && locale->language; ++locale) {
        if (!profile.setLanguageCode(locale->language)) continue;
        if (locale->country) profile.region = locale->country;
        break;
    }
    SDL_free(locales);
}

void setWindowIcon(SDL_Window& window) {
    Picture icon = Sprite::find("app/icon")->pixels();
    for (size_t i = 0; icon.premultiplied && i < icon.bytes.size(); ++i)
        if (int alpha = icon.bytes[i | 3]; i % 4 != 3 && alpha > 0)
            icon.bytes[i] = static_cast<uint8_t>(std::min(icon.bytes[i] * 255 / alpha, 255));
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(icon.bytes.data(), icon.width, icon.height, 32,
                                                              icon.width * 4, SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(&window, surface);
    SDL_FreeSurface(surface);
}

// A frame that came late is not made up for.
void FramePace::wait(int framesPerSecond) {
    auto now = static_cast<double>(SDL_GetTicks64());
    _due = std::max(_due + 1000.0 / std::max(framesPerSecond, 1), now);
    SDL_Delay(static_cast<Uint32>(_due - now));
}

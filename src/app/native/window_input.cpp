#include "app/native/window_input.hpp"

#include <SDL.h>

#include "engine/draw/renderer.hpp"
#include "engine/files/settings.hpp"
#include "engine/input/input.hpp"
#include "engine/platform/profile.hpp"
#include "engine/run/app_events.hpp"
#include "engine/run/frame_loop.hpp"
#include "engine/sound/sound.hpp"
#include "engine/ui/input_field.hpp"

namespace {
Key keyOf(const SDL_Keysym& pressed) {
    bool command = pressed.mod & (KMOD_CTRL | KMOD_GUI);
    switch (pressed.sym) {
        case SDLK_ESCAPE:
        case SDLK_AC_BACK:
            return Key::Back;
        case SDLK_RETURN:
        case SDLK_KP_ENTER:
            return Key::Enter;
        case SDLK_TAB:
            return Key::Tab;
        case SDLK_SPACE:
            return Key::Space;
        case SDLK_BACKSPACE:
            return Key::Backspace;
        case SDLK_DELETE:
            return Key::Delete;
        case SDLK_LEFT:
            return Key::Left;
        case SDLK_RIGHT:
            return Key::Right;
        case SDLK_UP:
            return Key::Up;
        case SDLK_DOWN:
            return Key::Down;
        case SDLK_HOME:
            return Key::Home;
        case SDLK_END:
            return Key::End;
        case SDLK_PAGEUP:
            return Key::PageUp;
        case SDLK_PAGEDOWN:
            return Key::PageDown;
        case SDLK_BACKQUOTE:
            return Key::BackQuote;
        case SDLK_LSHIFT:
        case SDLK_RSHIFT:
            return Key::Shift;
        case SDLK_a:
            return command ? Key::SelectAll : Key::Other;
        case SDLK_c:
            return command ? Key::Copy : Key::Other;
        case SDLK_x:
            return command ? Key::Cut : Key::Other;
        case SDLK_v:
            return command ? Key::Paste : Key::Other;
        default:
            return Key::Other;
    }
}

// From the window's points, which may be larger than its pixels.
Vec2 inScene(int x, int y) {
    Renderer& renderer = *Renderer::current();
    int width = 1, height = 1;
    SDL_GetWindowSize(renderer.window(), &width, &height);
    return renderer.toScreen({(static_cast<float>(x) + 0.5f) / static_cast<float>(width),
                              (static_cast<float>(y) + 0.5f) / static_cast<float>(height)});
}

void reportTouch(int id, Touch::Phase phase, Vec2 at) {
    InputAct act;
    act.touch = {id, phase, at, {}};
    Input::current().report(act);
}
}  // namespace

WindowInput::WindowInput() {
    Clipboard::current().read = [] {
        char* text = SDL_GetClipboardText();
        std::string copy = text ? text : "";
        SDL_free(text);
        return copy;
    };
    Clipboard::current().write = [](const std::string& text) { SDL_SetClipboardText(text.c_str()); };
    InputField::onFocus().add([](InputField* field) { field ? SDL_StartTextInput() : SDL_StopTextInput(); });
    SDL_StopTextInput();
}

void WindowInput::poll() {
    takeEvents();
    while (_rests && !FrameLoop::current().quitting() && SDL_WaitEvent(nullptr)) takeEvents();
}

void WindowInput::rest(bool rests) {
    if (std::exchange(_rests, rests) == rests) return;
    AppEvents::current().onPause(rests);
    Sound::current().pause(rests);
    if (rests) Settings::current().flush();
}

void WindowInput::windowChanged(int how) {
    if (how == SDL_WINDOWEVENT_FOCUS_GAINED) AppEvents::current().onFocus(true);
    if (how == SDL_WINDOWEVENT_FOCUS_LOST) {
        loseMouse();
        AppEvents::current().onFocus(false);
    }
    Renderer& renderer = *Renderer::current();
    // Not by the event: some desktops call a window maximised just after they have minimised it.
    Uint32 state = SDL_GetWindowFlags(renderer.window());
    rest(state & (SDL_WINDOW_HIDDEN | SDL_WINDOW_MINIMIZED));
    // Whoever has the game before him may only look on: no screen saver then, and with it no lock and no sleep.
    state& SDL_WINDOW_INPUT_FOCUS ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
    PlatformProfile::current().width = renderer.size().x;
    PlatformProfile::current().height = renderer.size().y;
    renderer.refresh();
}

void WindowInput::takeEvents() {
    SDL_Event event;
    while (SDL_PollEvent(&event)) takeEvent(event);
}

void WindowInput::mousePressed(const SDL_MouseButtonEvent& button) {
    if (button.button != SDL_BUTTON_LEFT || button.which == SDL_TOUCH_MOUSEID) return;
    _mouseDown = button.type == SDL_MOUSEBUTTONDOWN;
    reportTouch(Touch::mouse, _mouseDown ? Touch::Phase::Began : Touch::Phase::Ended, inScene(button.x, button.y));
}

// The button was let go over another window.
void WindowInput::loseMouse() {
    if (std::exchange(_mouseDown, false))
        reportTouch(Touch::mouse, Touch::Phase::Cancelled, Input::current().pointer());
}

void WindowInput::mouseMoved(const SDL_MouseMotionEvent& motion) {
    if (motion.which == SDL_TOUCH_MOUSEID) return;
    if (!(motion.state & SDL_BUTTON_LMASK)) loseMouse();
    Vec2 at = inScene(motion.x, motion.y);
    if (_mouseDown) return reportTouch(Touch::mouse, Touch::Phase::Moved, at);
    InputAct act;
    act.kind = InputAct::Kind::Hover;
    act.touch.position = at;
    Input::current().report(act);
}

void WindowInput::takeEvent(const SDL_Event& event) {
    InputAct act;
    switch (event.type) {
        case SDL_QUIT:
            return FrameLoop::current().quit();
        case SDL_APP_WILLENTERBACKGROUND:
            return rest(true);
        case SDL_APP_DIDENTERFOREGROUND:
            return rest(false);
        case SDL_DROPFILE:
        case SDL_DROPTEXT:
            AppEvents::current().onLink(event.drop.file);
            return SDL_free(event.drop.file);
        case SDL_WINDOWEVENT:
            return windowChanged(event.window.event);
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            return mousePressed(event.button);
        case SDL_MOUSEMOTION:
            return mouseMoved(event.motion);
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP:
            return reportTouch(static_cast<int>(event.tfinger.fingerId & 0xffffff),
                               event.type == SDL_FINGERDOWN ? Touch::Phase::Began
                               : event.type == SDL_FINGERUP ? Touch::Phase::Ended
                                                            : Touch::Phase::Moved,
                               Renderer::current()->toScreen({event.tfinger.x, event.tfinger.y}));
        case SDL_MOUSEWHEEL:
            act.kind = InputAct::Kind::Wheel;
            act.touch.position = Input::current().pointer();
            act.touch.moved = {event.wheel.preciseX, event.wheel.preciseY};
            break;
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            act.kind = InputAct::Kind::Key;
            act.key = keyOf(event.key.keysym);
            act.down = event.type == SDL_KEYDOWN;
            break;
        case SDL_TEXTINPUT:
            act.kind = InputAct::Kind::Text;
            act.text = event.text.text;
            break;
        default:
            return;
    }
    Input::current().report(act);
}

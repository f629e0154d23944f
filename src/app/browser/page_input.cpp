#include "app/browser/page_input.hpp"

#include "engine/draw/renderer.hpp"
#include "engine/files/settings.hpp"
#include "engine/input/input.hpp"
#include "engine/platform/profile.hpp"
#include "engine/run/app_events.hpp"
#include "engine/sound/sound.hpp"

extern "C" void pageListen();  // see page_input.js

namespace {
Key keyOf(std::string_view name, bool command) {
    static const std::pair<std::string_view, Key> keys[] = {
        {"Escape", Key::Back},    {"Enter", Key::Enter},         {"Tab", Key::Tab},
        {" ", Key::Space},        {"Backspace", Key::Backspace}, {"Delete", Key::Delete},
        {"ArrowLeft", Key::Left}, {"ArrowRight", Key::Right},    {"ArrowUp", Key::Up},
        {"ArrowDown", Key::Down}, {"Home", Key::Home},           {"End", Key::End},
        {"PageUp", Key::PageUp},  {"PageDown", Key::PageDown},   {"`", Key::BackQuote},
        {"Shift", Key::Shift},
    };
    static const std::pair<std::string_view, Key> commands[] = {
        {"a", Key::SelectAll}, {"c", Key::Copy}, {"x", Key::Cut}, {"v", Key::Paste}};
    for (auto& [text, key] : keys)
        if (text == name) return key;
    for (auto& [text, key] : commands)
        if (command && text == name) return key;
    return Key::Other;
}

// Places come as 0 to 1 from the canvas's upper left corner.
void report(InputAct::Kind kind, Touch touch) {
    InputAct act;
    act.kind = kind;
    act.touch = touch;
    act.touch.position = Renderer::current()->toScreen(touch.position);
    Input::current().report(act);
}
}  // namespace

// The page calls these.
extern "C" {
void pageTouch(int id, int phase, float x, float y) {
    report(InputAct::Kind::Touch, {id, static_cast<Touch::Phase>(phase), {x, y}, {}});
}
void pageHover(float x, float y) {
    report(InputAct::Kind::Hover, {Touch::mouse, Touch::Phase::Moved, {x, y}, {}});
}
void pageWheel(float x, float y, float across, float up) {
    report(InputAct::Kind::Wheel, {Touch::mouse, Touch::Phase::Moved, {x, y}, {across, up}});
}
void pageKey(const char* name, bool down, bool command) {
    InputAct act;
    act.kind = InputAct::Kind::Key;
    act.key = keyOf(name, command);
    act.down = down;
    Input::current().report(act);
}
void pageText(const char* text) {
    InputAct act;
    act.kind = InputAct::Kind::Text;
    act.text = text;
    Input::current().report(act);
}
void pageResized() {
    Renderer& renderer = *Renderer::current();
    PlatformProfile::current().width = renderer.size().x;
    PlatformProfile::current().height = renderer.size().y;
    renderer.refresh();
}
void pageShows(bool shows) {
    AppEvents::current().onPause(!shows);
    Sound::current().pause(!shows);
    if (!shows) Settings::current().flush();
}
void pageFocused(bool focused) {
    AppEvents::current().onFocus(focused);
}
void pageLeft() {
    AppEvents::current().onQuit();
    Settings::current().flush();
}
}

void listenToPage() {
    pageListen();
    pageResized();
}

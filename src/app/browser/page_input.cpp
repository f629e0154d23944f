#include "app/browser/page_input.hpp"

#include <emscripten.h>

#include "engine/draw/renderer.hpp"
#include "engine/files/settings.hpp"
#include "engine/input/input.hpp"
#include "engine/platform/profile.hpp"
#include "engine/run/app_events.hpp"
#include "engine/run/inbox.hpp"
#include "engine/scene/object.hpp"
#include "engine/sound/sound.hpp"
#include "engine/ui/input_field.hpp"
#include "framework/input/event_mediator.hpp"
#include "net/realtime/socket_manager.hpp"

// See page_input.js and page_typing.js.
extern "C" {
void pageListen();
bool pageFits();
double pageScale();
double pageInset(const char* side);
bool pageHasFingers();
void pageTypes(const char* text, size_t anchor, size_t caret, const char* enter, bool digits, double end);
void pageTypesNoMore();
void browserStaysAwake(bool stays);  // see page_services.js
}

namespace {
std::function<void()> actNow;
bool gaveWay = false;      // another page has this one's player
InputField::Edited known;  // what the page's field has
const InputField* shown = nullptr;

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

// What the bars beside the screen don't take up already.
void readInsets(PlatformProfile& profile) {
    Renderer& renderer = *Renderer::current();
    Vec2 upperLeft = renderer.toScreen({0, 0}), lowerRight = renderer.toScreen({1, 1});
    auto inset = [](const char* side, float bar) {
        return std::max(0.f, static_cast<float>(pageInset(side) * pageScale()) - bar);
    };
    profile.unsafe = {inset("left", -upperLeft.x), inset("top", upperLeft.y - profile.height),
                      inset("right", lowerRight.x - profile.width), inset("bottom", -lowerRight.y)};
}

void readSize() {
    PlatformProfile& profile = PlatformProfile::current();
    Renderer& renderer = *Renderer::current();
    const double dotsPerInch = pageHasFingers() ? 160 : 96;  // as browsers lay out pages
    profile.width = renderer.size().x;
    profile.height = renderer.size().y;
    profile.dpi = static_cast<float>(dotsPerInch * pageScale());
    readInsets(profile);
    renderer.refresh();
}

// From 0 to 1 of the canvas, from above.
double lowerEdge(const InputField& field) {
    Renderer& renderer = *Renderer::current();
    float top = renderer.toScreen({0, 0}).y, bottom = renderer.toScreen({0, 1}).y;
    return (top - field.object().worldRect().y) / (top - bottom);
}
}  // namespace

void fitToPage() {
    if (!pageFits()) readSize();
}

void showTyping() {
    InputField* field = InputField::current();
    if (!field) {
        if (std::exchange(shown, nullptr)) pageTypesNoMore();
        return;
    }
    InputField::Edited edited = field->edited();
    if (std::exchange(shown, field) == field && edited == known) return;
    known = std::move(edited);
    const char* enter = field->kind() == InputField::Kind::Lines ? "enter" : field->sends() ? "send" : "done";
    pageTypes(known.text.c_str(), known.anchor, known.caret, enter, field->kind() == InputField::Kind::Integer,
              lowerEdge(*field));
}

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
// False when the key has nothing to do here.
bool pageGoesBack() {
    if (gaveWay || !EventMediator::takesEscape()) return false;
    for (bool down : {true, false}) pageKey("Escape", down, false);
    return true;
}
// Browsers let a page be heard only once it was touched.
void pageActs() {
    static bool heard = false;
    if (gaveWay) return;
    if (!std::exchange(heard, true)) Sound::current().openCard();
    actNow();
}
void pageTyped(const char* text, size_t anchor, size_t caret) {
    known = {text, anchor, caret};
    Inbox::current()->post([edited = known] {
        if (InputField* field = InputField::current()) field->takeOver(edited);
    });
}
void pageTypingLeft() {
    Inbox::current()->post([] {
        if (InputField* field = InputField::current()) field->unfocus();
    });
}
void pageShows(bool shows) {
    if (gaveWay) return;
    AppEvents::current().onPause(!shows);
    Sound::current().pause(!shows);
    if (!shows) Settings::current().flush();
}
void pageFocused(bool focused) {
    if (!focused) Input::current().releaseKeys();
    AppEvents::current().onFocus(focused);
}
void pageLeft() {
    if (gaveWay) return;
    AppEvents::current().quit();
    Settings::current().flush();
}
// What this one would write from now on is no longer true.
void pageGivesWay() {
    pageLeft();
    Sound::current().close();
    SocketManager::Leave();
    browserStaysAwake(false);
    gaveWay = true;
    emscripten_cancel_main_loop();
}
}

bool waitsForCanvas() {
    static bool waits = false;
    bool gone = Renderer::current()->gone();
    if (std::exchange(waits, gone) != gone) pageShows(!gone);
    return gone;
}

void listenToPage(std::function<void()> act) {
    actNow = std::move(act);
    InputField::onFocus().add([](InputField* field) {
        if (field) shown = nullptr;  // the keyboard comes up again, should it be away
    });
    pageListen();
    pageFits();
    readSize();
    if (pageHasFingers()) {
        PlatformProfile::current().touch = true;
        PlatformProfile::current().deviceType = "Handheld";
    }
}

/*
 * Keeps one developer overlay for each world and connects its menu with the statistics display.
 * `MakeForDeveloper` creates it from a row of "prefabs", `onCreated` claims the single place or
 * destroys the newcomer, and `initialize` passes the listed keys to the menu. From `onStarted` on,
 * the menu's event shows and hides the statistics, while `onFrame` watches for the gesture that
 * opens and closes the menu.
 */
#include "framework/dev/overlay/developer_overlay_controller.hpp"

#include "base/life/world.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "engine/input/input.hpp"
#include "framework/root/game.hpp"

const ClassInfo DeveloperOverlayController::info("DeveloperOverlayController", &Component::info,
                                                 makes<DeveloperOverlayController>(),
                                                 {field("_statsDisplay", &DeveloperOverlayController::_statsDisplay),
                                                  field("_debugMenu", &DeveloperOverlayController::_debugMenu)});

namespace {
PerWorld<Ref<DeveloperOverlayController>> _instance;

bool isDeveloper() {
    return Game::Me() && Game::Me()->isDev();
}
}  // namespace

DeveloperOverlayController* DeveloperOverlayController::current() {
    return _instance->get();
}

DeveloperOverlayController* DeveloperOverlayController::MakeForDeveloper() {
    TypeRowPtr row = Helpers::GetPrefabRow("dev_console");
    // Gives the existing overlay if there is one, and null if the row is missing or the player is
    // no developer.
    if (current() || !row || !isDeveloper()) return current();
    Object* made = Helpers::CreateSceneObject(row->getRaw("path"));
    auto* overlay = made ? made->get<DeveloperOverlayController>() : nullptr;
    if (overlay) overlay->initialize(row);
    return overlay;
}

void DeveloperOverlayController::initialize(const TypeRowPtr& devConsoleRow) {
    auto data = devConsoleRow->getJsonDictionary("data");
    if (!data || !_debugMenu) return;
    std::vector<Text> keys;
    // Without a list of "chicklets" the menu is still initialised, only with no items.
    if (const List* chicklets = (*data)["chicklets"].ifList())
        for (const Value& key : *chicklets) keys.push_back(key.text());
    _debugMenu->initialize(keys);
}

void DeveloperOverlayController::openStats() {
    if (_debugMenu) _debugMenu->toggleStats(true);
}

void DeveloperOverlayController::onCreated() {
    // Both parts are hidden before the check for another overlay, so a duplicate does not show
    // them while it is being removed. Only the one that is kept registers itself and survives.
    showStats(false);
    if (_debugMenu) _debugMenu->object().setActive(false);
    if (current()) return object().destroy();
    *_instance = this;
    object().survive();
}

void DeveloperOverlayController::onStarted() {
    if (!_debugMenu) return;
    _debugMenu->OnToggleStats.add(this, &DeveloperOverlayController::showStats);
    // The event reports only what happens after subscribing. If `openStats` was called before this
    // point, the switch is already on, and reading it here catches up.
    showStats(_debugMenu->toggleState());
}

void DeveloperOverlayController::showStats(bool shown) {
    if (_statsDisplay) _statsDisplay->setActive(shown);
}

void DeveloperOverlayController::onFrame() {
    if (!_debugMenu) return;
    const Input& input = Input::current();
    bool key = input.pressed(Key::BackQuote), keyDown = input.held(Key::BackQuote);
    // `_readOpenOrClose` makes one touch gesture count once: going from four fingers to three and
    // back to four does nothing more. It is cleared only when no finger is down and the key is up.
    // A fresh key press acts regardless of it.
    if (key || (!_readOpenOrClose && input.touches().size() == 4)) {
        _readOpenOrClose = true;
        if (!isDeveloper()) return;
        _debugMenu->object().activeSelf() ? _debugMenu->close() : _debugMenu->open();
    } else if (!keyDown && input.touches().empty())
        _readOpenOrClose = false;
}

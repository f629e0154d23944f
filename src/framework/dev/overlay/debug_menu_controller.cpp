/*
 * Runs a small menu made of a statistics switch and items built from rows of "prefabs".
 * `initialize` creates one item for each key and gives it the row's "data"; `open` and `close`
 * then pass the news to the items that still exist and show or hide the menu's object. A change of
 * the switch and a call of `toggleStats` both end in the event `OnToggleStats`, which is what the
 * owner listens to.
 */
#include "framework/dev/overlay/debug_menu_controller.hpp"

#include "common/templates/templates.hpp"
#include "engine/text/label.hpp"
#include "framework/dialogs/mono_modal.hpp"

const ClassInfo ChickletDebug::info("ChickletDebug", &Component::info, nullptr);
const ClassInfo DebugMenuController::info("DebugMenuController", &Component::info, makes<DebugMenuController>(),
                                          {field("_statToggle", &DebugMenuController::_statToggle),
                                           field("_debugChickletParent", &DebugMenuController::_debugChickletParent)},
                                          {method("close", &DebugMenuController::close)});
const ClassInfo ChickletDebugDialog::info("ChickletDebugDialog", &ChickletDebug::info, makes<ChickletDebugDialog>(), {},
                                          {method("openDialog", &ChickletDebugDialog::openDialog)});

void DebugMenuController::onCreated() {
    if (_statToggle) _statToggle->onChange.add(this, [this](bool on) { OnToggleStats(on); });
}

void DebugMenuController::initialize(const std::vector<Text>& keys) {
    _instantiatedChicklets.reserve(keys.size());
    for (const Text& key : keys) {
        TypeRowPtr row = Helpers::GetPrefabRow(key);
        if (!row) return;
        // A row without "data" gives its item an empty map.
        Map data = row->getJsonDictionary("data").value_or(Map());
        Helpers::CreateSceneObject(
            row->getRaw("path"),
            [self = Ref(this), data](Object& made) {
                // The menu is held by a `Ref` and checked here, as it may be gone when the object
                // is made. An object without a `ChickletDebug` is destroyed, since the menu could
                // neither set it up nor notify it.
                auto* item = made.get<ChickletDebug>();
                if (!self || !item) return made.destroy();
                self->_instantiatedChicklets.push_back(item);
                item->initialize(data);
            },
            _debugChickletParent.get());
    }
}

// Items hear of opening before the menu becomes active, and of closing while it still is, so they
// can prepare or tidy up out of sight or in time.
void DebugMenuController::open() {
    for (auto& item : _instantiatedChicklets)
        if (item) item->onOpen();
    object().setActive(true);
}

void DebugMenuController::close() {
    for (auto& item : _instantiatedChicklets)
        if (item) item->onClose();
    object().setActive(false);
}

void DebugMenuController::toggleStats(bool toggleState) {
    // The switch is set silently because its own change would raise the event through
    // `onCreated`'s handler. The call below then raises it exactly once, whether or not the switch
    // moved.
    if (_statToggle) _statToggle->setOn(toggleState, Toggle::Notice::Silent);
    OnToggleStats(toggleState);
}

// The key is only stored here and used on a tap. A template without a label is accepted and shows
// no title.
void ChickletDebugDialog::initialize(const Map& data) {
    _key = data["key"].text();
    if (auto* title = object().getBelow<Label>()) title->setText(data["title"].text());
}

void ChickletDebugDialog::openDialog() {
    MonoModal::Make(_key);
}

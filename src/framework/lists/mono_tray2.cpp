/*
 * Creates, adopts, clears and scrolls to the children of the tray's object, as the groundwork for
 * the filling templates. Lazy lists live in _fillers until they finish or are stopped.
 */
#include "framework/lists/mono_tray2.hpp"

#include "engine/ui/scroll_view.hpp"
#include "framework/lists/lazy_filler.hpp"

const ClassInfo MonoTray2::info("MonoTray2", &Component::info, makes<MonoTray2>(),
                                {field("_chickletPrefabDefault", &MonoTray2::_chickletPrefabDefault)},
                                {method("clear", static_cast<void (MonoTray2::*)()>(&MonoTray2::clear))});

Object* MonoTray2::addDefaultChicklet() {
    auto prefab = _chickletPrefabDefault.get();
    return prefab ? &prefab->copy(&object()) : nullptr;
}

void MonoTray2::take(Object& chicklet) {
    chicklet.setParent(&object());
    chicklet.toFront();
}

void MonoTray2::startLazy(size_t count, Blocks blocks, std::function<void(size_t)> add) {
    if (count == 0) return;
    _fillers.push_back(std::make_shared<LazyFiller>(*this, count, blocks, std::move(add)));
    _fillers.back()->start();
}

void MonoTray2::stopFilling() {
    // The list is emptied first, so the loop walks its own copy while _fillers is free to change.
    for (auto& filler : std::exchange(_fillers, {})) filler->stop();
}

void MonoTray2::clear() {
    // Stopping comes first, or a waiting block would add items of the old list to the emptied
    // tray.
    stopFilling();
    std::vector<Object*> chicklets = object().children();
    for (size_t i = chicklets.size(); i-- > 0;) chicklets[i]->destroy();
}

void MonoTray2::startAnew() {
    clear();
    if (auto* view = object().getAbove<ScrollView>()) view->moveTo({});
}

void MonoTray2::scrollToChicklet(int index, Placement placement, Action onComplete, double seconds) {
    // An index outside the children, such as 5 of 5, does nothing, and onComplete is not called.
    if (index < 0 || static_cast<size_t>(index) >= object().childCount()) return;
    scrollToChicklet(*object().childAt(static_cast<size_t>(index)), placement, std::move(onComplete), seconds);
}

void MonoTray2::scrollToChicklet(Object& chicklet, Placement placement, Action onComplete, double seconds) {
    ScrollToObject::start(chicklet, placement, seconds, std::move(onComplete));
}

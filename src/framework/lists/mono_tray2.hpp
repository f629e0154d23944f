#pragma once

#include "base/life/guard.hpp"
#include "common/templates/templates.hpp"
#include "engine/template/template.hpp"
#include "framework/lists/mono_chicklet.hpp"
#include "framework/lists/scroll_to_object.hpp"

class LazyFiller;

// How many items a long list takes at once.
struct TrayBlocks {
    int size = 30;
    int first = 30;
};

// Fills the object it stands on with chicklets, one for each item of some data, and lets the object's layout place
// them.
//
//   tray.fillWith<ChickletFriend>(friends, [](ChickletFriend& row, const FriendRecord& friend) { row.show(friend); });
//
// An item that cannot be shown is left out, and the log says why; the others stand.
//
// Long lists are filled lazily: the first block comes with the next frame, each further one when the list's end is on
// the screen. What is cleared is destroyed.
class MonoTray2 : public Component {
    REGISTERED_CLASS
public:
    // `initialization` gets the new chicklet and its item.
    template <class C, class T>
    using Fill = std::type_identity_t<std::function<void(C&, const T&)>>;
    // May make another chicklet than the default one; none: the default one will do.
    template <class C, class T>
    using Chooser = std::type_identity_t<std::function<C*(const T&)>>;
    enum class Parent { Tray, AsChosen };

    template <class C, class T>
    C* addChicklet(const T& item, Fill<C, T> initialization = {}, Chooser<C, T> chooser = {},
                   Parent parent = Parent::Tray);
    template <class C, class Data, class T = std::ranges::range_value_t<Data>>
    std::vector<C*> fillWith(const Data& data, Fill<C, T> initialization = {}, Chooser<C, T> chooser = {},
                             Parent parent = Parent::Tray);
    // Then scrolls to one of the new chicklets, or to the last when there are not so many.
    template <class C, class Data, class T = std::ranges::range_value_t<Data>>
    std::vector<C*> fillWith(const Data& data, Fill<C, T> initialization, Chooser<C, T> chooser, int scrollTo,
                             ScrollToObject::PlacementType placement = ScrollToObject::PlacementType::Center,
                             double seconds = 1);
    // By the keys of their templates; `initialization` gets each one's row in "prefabs".
    template <class C>
    std::vector<C*> fillWithPrefabs(const std::vector<Text>& prefabKeys, Fill<C, TypeRowPtr> initialization = {});

    using Blocks = TrayBlocks;
    template <class C, class Data, class T = std::ranges::range_value_t<Data>>
    void fillWithLazy(const Data& data, Blocks blocks = {}, Fill<C, T> initialization = {}, Chooser<C, T> chooser = {});

    Object* addDefaultChicklet();
    template <class C>
    C* addDefaultChicklet(std::type_identity_t<std::function<void(C&)>> initialization = {});
    // Takes an object that is there already; -1: as the last.
    template <class C>
    C* addChickletObject(Object& chicklet, std::type_identity_t<std::function<void(C&)>> initialization = {},
                         int index = -1);

    void clear();
    void startAnew();  // for another list, which then shows its beginning, however far the last one was scrolled
    // Calls for each chicklet of this kind before it goes, from the last to the first.
    template <class C>
    void clear(std::type_identity_t<std::function<void(C&)>> preDestroyAction);

    const TemplateRef& chickletPrefab() const { return _chickletPrefabDefault; }
    void setChickletPrefabDefault(const TemplateRef& prefab) { _chickletPrefabDefault = prefab; }

    using Placement = ScrollToObject::PlacementType;
    void scrollToChicklet(int index, Placement placement = Placement::Center, Action onComplete = {},
                          double seconds = 1);
    void scrollToChicklet(Object& chicklet, Placement placement = Placement::Center, Action onComplete = {},
                          double seconds = 1);

private:
    friend class LazyFiller;
    void take(Object& chicklet);
    void startLazy(size_t count, Blocks blocks, std::function<void(size_t)> add);
    void stopFilling();
    void onDestroyed() override { stopFilling(); }

    TemplateRef _chickletPrefabDefault;
    std::vector<std::shared_ptr<LazyFiller>> _fillers;
};

template <class C, class T>
C* MonoTray2::addChicklet(const T& item, Fill<C, T> initialization, Chooser<C, T> chooser, Parent parent) {
    C* chicklet = chooser ? chooser(item) : nullptr;
    if (!chicklet) {
        Object* made = addDefaultChicklet();
        chicklet = made ? made->get<C>() : nullptr;
    } else if (parent == Parent::Tray)
        take(chicklet->object());
    if (!chicklet || !initialization) return chicklet;
    if (guard("an item of a list", [&] { initialization(*chicklet, item); })) return chicklet;
    chicklet->object().destroy();
    return nullptr;
}

template <class C, class Data, class T>
std::vector<C*> MonoTray2::fillWith(const Data& data, Fill<C, T> initialization, Chooser<C, T> chooser, Parent parent) {
    std::vector<C*> chicklets;
    for (const T& item : data)
        if (C* made = addChicklet<C, T>(item, initialization, chooser, parent)) chicklets.push_back(made);
    return chicklets;
}

template <class C, class Data, class T>
std::vector<C*> MonoTray2::fillWith(const Data& data, Fill<C, T> initialization, Chooser<C, T> chooser, int scrollTo,
                                    ScrollToObject::PlacementType placement, double seconds) {
    std::vector<C*> chicklets = fillWith<C>(data, std::move(initialization), std::move(chooser));
    if (chicklets.empty()) return chicklets;
    C* target = chicklets[std::min(static_cast<size_t>(std::max(scrollTo, 0)), chicklets.size() - 1)];
    scrollToChicklet(target->object(), placement, {}, seconds);
    return chicklets;
}

template <class C>
std::vector<C*> MonoTray2::fillWithPrefabs(const std::vector<Text>& prefabKeys, Fill<C, TypeRowPtr> initialization) {
    return fillWith<C>(
        prefabKeys,
        [&](C& chicklet, const Text& key) {
            chicklet.initPrefabData(key);
            if (initialization) initialization(chicklet, chicklet.type());
        },
        [](const Text& key) { return Helpers::CreatePrefab<C>(key); });
}

template <class C, class Data, class T>
void MonoTray2::fillWithLazy(const Data& data, Blocks blocks, Fill<C, T> initialization, Chooser<C, T> chooser) {
    std::vector<T> items(std::ranges::begin(data), std::ranges::end(data));
    size_t count = items.size();
    startLazy(count, blocks,
              [this, items = std::move(items), initialization = std::move(initialization),
               chooser = std::move(chooser)](size_t i) { addChicklet<C, T>(items[i], initialization, chooser); });
}

template <class C>
C* MonoTray2::addDefaultChicklet(std::type_identity_t<std::function<void(C&)>> initialization) {
    Object* made = addDefaultChicklet();
    return made ? addChickletObject<C>(*made, std::move(initialization)) : nullptr;
}

template <class C>
C* MonoTray2::addChickletObject(Object& chicklet, std::type_identity_t<std::function<void(C&)>> initialization,
                                int index) {
    take(chicklet);
    C* found = chicklet.get<C>();
    if (found && initialization) initialization(*found);
    if (index >= 0 && static_cast<size_t>(index) < object().childCount())
        chicklet.setSiblingIndex(static_cast<size_t>(index));
    return found;
}

template <class C>
void MonoTray2::clear(std::type_identity_t<std::function<void(C&)>> preDestroyAction) {
    std::vector<Object*> chicklets = object().children();
    for (size_t i = chicklets.size(); i-- > 0;)
        if (C* chicklet = chicklets[i]->get<C>()) preDestroyAction(*chicklet);
    clear();
}

#include "common/rules/unlocked_customizations.hpp"

#include "base/life/callback.hpp"
#include "base/value/convert.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"

namespace {
Text templateIn(const TypeRowPtr& row) {
    std::optional<Map> display =
        row && row->hasColumn("display_content") ? row->getJsonDictionary("display_content") : std::nullopt;
    return display ? Convert::text((*display)["modal_unlock"]) : Text();
}

// The first collection that has a dialog of its own decides, then the slot.
Text dialogFor(const std::vector<int32_t>& collections, int32_t slot) {
    for (int32_t id : collections)
        if (Text path = templateIn(TypeSelect::Select("customizations", id)); !path.empty()) return path;
    Text path = templateIn(TypeSelect::Select("customization_slots", slot));
    return path.empty() ? Text("modal/modalUnlockedCollections") : path;
}

void showNext(UnlockedCustomizations& sync) {
    int32_t slot = sync.firstSlot();
    std::vector<int32_t> collections = sync.collections(slot);
    Action closed = once(whileAlive(&sync, [&sync, slot] {
        sync.setDisplayingModal(false);
        sync.clearGroup(slot);
        if (!sync.empty()) showNext(sync);
    }));
    sync.setDisplayingModal(true);
    Object* made = Helpers::CreateSceneObject(dialogFor(collections, slot));
    auto* dialog = made ? made->get<IUnlockedCollectionsDialog>() : nullptr;
    dialog ? dialog->init(collections, slot, closed) : closed();
}
}  // namespace

void Helpers::unlockCustomizationsPostgame(Action onComplete, UnlockedCustomizations& sync) {
    if (!sync.empty()) return showNext(sync);
    if (onComplete) onComplete();
}

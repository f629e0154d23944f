#include "features/collections/looks/new_looks.hpp"

#include <set>

#include "base/life/callback.hpp"
#include "base/value/convert.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "engine/scene/object.hpp"
#include "sync/looks/customization_sync.hpp"

namespace {
std::string unlockTemplate(const TypeRowPtr& row) {
    if (!row || !row->hasColumn("display_content")) return {};
    return std::string(row->getJson("display_content")["modal_unlock"].text());
}
}  // namespace

Text IUnlockedCollectionsDialog::GetPrefab(const std::vector<int32_t>& collectionIds, int32_t slotId) {
    std::set<std::string> named;
    for (int32_t id : collectionIds) named.insert(unlockTemplate(TypeSelect::Select("customizations", id)));
    named.erase("");
    if (named.size() == 1) return *named.begin();
    std::string ofSlot = unlockTemplate(TypeSelect::Select("customization_slots", slotId));
    return ofSlot.empty() ? "modal/modalUnlockedCollections" : ofSlot;
}

void Helpers::showFirstUnlockedSlot(CustomizationSync& sync, Action afterwards) {
    auto [slot, looks] = *sync.slotsDict().begin();
    Action closed = once(whileAlive(&sync, [&sync, slot, afterwards] {
        sync.setDisplayingModal(false);
        sync.clearGroup(slot);
        afterwards();
    }));
    sync.setDisplayingModal(true);
    Object* made = Helpers::CreateSceneObject(IUnlockedCollectionsDialog::GetPrefab(looks, slot));
    auto* dialog = made ? made->get<IUnlockedCollectionsDialog>() : nullptr;
    dialog ? dialog->init(looks, slot, closed) : closed();
}

void Helpers::unlockCustomizationsPostgame(Action onComplete, CustomizationSync& sync) {
    if (sync.conversionPending())
        return showFirstUnlockedSlot(sync, [&sync] { unlockCustomizationsPostgame({}, sync); });
    if (onComplete) onComplete();
}

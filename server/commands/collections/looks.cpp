#include <algorithm>

#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "features/collections/looks/customizations.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/levels.hpp"

// Daubers, frames and sets of balls: how they are won, and put on.
namespace {
void giveLook(CommandCall& call, const TypeRow& look) {
    TabulonRowPtr mine = call.me()["customizations"]->getOrCreate(look.id());
    if (!mine->getBool("unlocked")) mine->set("unlocked", 1);
}

const Hearing<LevelReached> looksOfLevel([](CommandCall& call, const LevelReached& reached) {
    for (const TypeRow& look : TypeSelect::Select("customizations"))
        if (look.hasColumn("level") && look.getInt("level") <= reached.level) giveLook(call, look);
});

// Anybody can make up a link, so only presents come by one.
void unlockLook(CommandCall& call) {
    TypeRowPtr look = call.needRow("customizations", "customizationId");
    call.need(look->getBool("by_link"));
    giveLook(call, *look);
}

void wearLook(CommandCall& call, const TypeRow& look, const TypeRowPtr& slot) {
    call.need(slot && Customizations::customizationUnlocked(look.id(), &call.me()));
    List groups = slot->getJsonList("groups").value_or(List());
    call.need(std::find(groups.begin(), groups.end(), Value(look.getInt("group"))) != groups.end());
    call.me()["customization_slots"]->getOrCreate(slot->id())->set("equipped", look.id());
}

void equipLook(CommandCall& call) {
    wearLook(call, *call.needRow("customizations", "customizationId"),
             call.needRow("customization_slots", "customizationSlotId"));
}

void equipDauber(CommandCall& call) {
    wearLook(call, *call.needRow("customizations", "typeId"),
             TypeSelect::Select("customization_slots", Helpers::settingInt("dauber_customization_slot", 0)));
}

// The same row says whether he has the look: that is not his to set.
void lookSeen(CommandCall& call) {
    TypeRowPtr look = call.needRow("customizations", "customizationId");
    call.need(call.text("key") == "seen_unlocked" && call.number("value") == 1);
    call.need(Customizations::customizationUnlocked(look->id(), &call.me()));
    call.me()["customizations"]->getOrCreate(look->id())->set("seen_unlocked", 1);
}

const Command lookCommands[] = {
    {"CustomizationUnlock", unlockLook},
    {"CustomizationEquip", equipLook},
    {"DauberEquip", equipDauber},
    {"CustomizationSetValue", lookSeen},
};
}  // namespace

#include "features/collections/looks/customizations.hpp"

#include <algorithm>

#include "base/text/compare.hpp"
#include "base/value/convert.hpp"
#include "common/game/session.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/root/start_up.hpp"
#include "net/commands/progress/things.hpp"

namespace Customizations {
namespace {
constexpr std::string_view looksTable = "customizations", slotsTable = "customization_slots";
const PerWorld<bool> _Initialized;
const StartUp::Step catalogueStep(StartUp::Operation::CustomizationSync, LoadBootStrap);

int32_t ownValue(User* who, std::string_view rowSet, int32_t key, std::string_view column) {
    if (!who) who = Game::Me();
    TabulonRowSet* rows = who ? who->getRowSet(rowSet) : nullptr;
    TabulonRowPtr row = rows ? rows->get(key) : nullptr;
    return row ? row->getInt(column) : 0;
}

TypeRowPtr homeSlot(int32_t customizationId) {
    TypeRowPtr look = TypeSelect::Select(looksTable, customizationId);
    return look ? TypeSelect::Select(slotsTable, look->getInt("group")) : nullptr;
}
}  // namespace

CustomizationInfo::CustomizationInfo(TypeRowPtr tRow, User* who) : _tRow(std::move(tRow)), _who(who) {}

User* CustomizationInfo::who() const {
    return static_cast<User*>(_who.get());
}

void CustomizationInfo::setupAfterBootstrap(User* who) {
    _who = who;
    customizationUpdate();
}

void CustomizationInfo::customizationUpdate() {
    _available = customizationUnlocked(_tRow->id());
}

void LoadBootStrap(Action callback) {
    if (TypeSelect::Exists(looksTable) && !std::exchange(*_Initialized, true)) {
        std::vector<TypeRowPtr> looks = TypeSelect::Select(looksTable)->rows();
        std::stable_sort(looks.begin(), looks.end(), [](const TypeRowPtr& a, const TypeRowPtr& b) {
            return Compare::order(a->getString("name"), b->getString("name")) < 0;
        });
        for (const TypeRowPtr& look : looks)
            (*CustomizationInfoBlocks)[look->getInt("group")].emplace_back(look, nullptr);
    }
    if (callback) callback();
}

TypeRowPtr getCustomization(int32_t slotId, User* who) {
    TypeRowPtr slot = TypeSelect::Select(slotsTable, slotId);
    if (!slot) return nullptr;
    int32_t worn = ownValue(who, slotsTable, slotId, "equipped");
    bool fits = worn > 0 && homeSlot(worn) == slot && worn <= TypeSelect::Select(looksTable)->last()->id();
    return TypeSelect::Select(looksTable, fits ? worn : slot->getInt("default_customization"));
}

bool customizationEquipped(int32_t customizationId, User* who) {
    TypeRowPtr slot = homeSlot(customizationId);
    if (!slot) return false;
    int32_t worn = ownValue(who, slotsTable, slot->id(), "equipped");
    return customizationId == (worn != 0 ? worn : slot->getInt("default_customization"));
}

bool customizationUnlocked(int32_t customizationId, User* who) {
    if (int32_t unlocked = ownValue(who, looksTable, customizationId, "unlocked")) return unlocked > 0;
    TypeRowPtr slot = homeSlot(customizationId);
    return slot && slot->getInt("default_customization") == customizationId;
}

Text getSlotActivePrefab(int32_t slotId, std::string_view key, User* who) {
    TypeRowPtr look = getCustomization(slotId, who);
    Value path = look ? look->getJson("prefab")[key] : Value();
    if (path.none())
        throw GameError("the look in slot " + std::to_string(slotId) + " has no template " + std::string(key));
    return Convert::text(path);
}

Map geSlotDisplayContent(int32_t slotId) {
    TypeRowPtr look = TypeSelect::Select(looksTable, slotId);
    return look ? look->columns() : Map();
}
}  // namespace Customizations

bool DauberHandler::EquipDauber(int32_t typeId, std::function<void(const ServerRequest&)> callback) {
    static const PerWorld<bool> _EquipProcessing;
    if (std::exchange(*_EquipProcessing, true)) return false;
    Server::DauberEquip(typeId, [callback = std::move(callback)](const ServerRequest& reply) {
        if (callback) guard("dauber equipped", [&] { callback(reply); });
        *_EquipProcessing = false;
    });
    return true;
}

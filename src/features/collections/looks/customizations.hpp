#pragma once

#include <map>

#include "base/life/event.hpp"
#include "base/life/world.hpp"
#include "data/types/type_row.hpp"

class ServerRequest;
class User;

// The catalogue of looks: daubers, frames and sets of balls. Each belongs to a group, and each group has a slot of the
// same id in which one of them is worn. It only answers from the tables and a player's rows, on a device as on the
// practice server. Without a player named, it is the one who is signed in.
namespace Customizations {
// One look, and whether the player has it. CustomizationSync keeps that current.
class CustomizationInfo {
public:
    CustomizationInfo(TypeRowPtr tRow, User* who);

    const TypeRowPtr& tRow() const { return _tRow; }
    User* who() const;
    bool available() const { return _available; }
    bool locked() const { return !_available; }

    void setupAfterBootstrap(User* who);
    void customizationUpdate();

private:
    TypeRowPtr _tRow;
    Ref<Tracked> _who;
    bool _available = false;
};

// By group, each in the order of the names. Filled once, as the game starts.
inline const PerWorld<std::map<int32_t, std::vector<CustomizationInfo>>> CustomizationInfoBlocks;
void LoadBootStrap(Action callback);

// What is worn in a slot: its default unless a look of its own group is. None when even that is missing.
TypeRowPtr getCustomization(int32_t slotId, User* who = nullptr);
bool customizationEquipped(int32_t customizationId, User* who = nullptr);
bool customizationUnlocked(int32_t customizationId, User* who = nullptr);  // a default is, unless it was taken away

// The path of one of the worn look's templates, such as "prefab_bingo". Throws GameError when it has no such one.
Text getSlotActivePrefab(int32_t slotId, std::string_view key, User* who = nullptr);
// The columns of the look, not the slot, with this id.
Map geSlotDisplayContent(int32_t slotId);
}  // namespace Customizations

namespace DauberHandler {
// False, and nothing is sent, while an earlier wish has not been answered.
bool EquipDauber(int32_t typeId, std::function<void(const ServerRequest&)> callback = {});
}  // namespace DauberHandler

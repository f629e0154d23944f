#pragma once

#include "net/commands/server_command.hpp"

// What the player does with the things he has: converts, collects, crafts, wears and exchanges them, or lets others
// work for him.
namespace ServerBase {
void ItemConversionsRunGroup(int32_t conversionGroupId, Callback callback, bool getGroupInfo, bool mergePayouts,
                             const Map& additionalParameters = {});
inline const Command<int32_t> PlayerConversionClaim("PlayerConversionClaim", {"conversionId"}, Way::InPassing);

void CraftingRecipe(int32_t craftingRecipeId, Callback callback, bool craftAll);

inline const Command<int32_t, int32_t> CustomizationEquip("CustomizationEquip",
                                                          {"customizationId", "customizationSlotId"});
inline const Command<int32_t> CustomizationUnlock("CustomizationUnlock", {"customizationId"});
inline const Command<int32_t, Text, Text> CustomizationSetValue("CustomizationSetValue",
                                                                {"customizationId", "key", "value"});

inline const Command<int32_t, int32_t, bool> ExchangesComplete("ExchangesComplete",
                                                               {"exchangesTypeId", "exchangeTypeId",
                                                                "exchangeAllAvailable"});

// Today's game never sends these.
inline const Command<int32_t> ConvertItems("ConvertItems", {"conversionId"});
inline const Command<int32_t> CollectionsConvert("CollectionsConvert", {"collectionConversionType"});
inline const Command<int32_t> CollectionsItemScrap("CollectionsItemScrap", {"eventType"});
inline const Command<int32_t> CollectionsGroupClaim("CollectionsGroupClaim", {"collectionGroupType"});
inline const Command<int32_t> CollectionsComplete("CollectionsComplete", {"collectionType"});
enum class WorkersReference { Any, Specific };  // which worker: any of a kind, or this one
inline const Command<WorkersReference, int32_t, Text> WorkersBegin("WorkersBegin",
                                                                   {"reference", "whichId", "targetRowKey"});
inline const Command<int32_t> WorkersComplete("WorkersComplete", {"workerId"});
inline const Command<int32_t, int32_t> AppointmentsSet("AppointmentsSet", {"typeId", "custom_duration"});
inline const Command<int32_t> AppointmentsComplete("AppointmentsComplete", {"appointmentId"});
inline const Command<int32_t> AppointmentsUpgrade("AppointmentsUpgrade", {"appointmentId"});
inline const Command<int32_t> AppointmentsCancel("AppointmentsCancel", {"appointmentId"});
}  // namespace ServerBase

namespace Server {
inline const Command<std::vector<int32_t>> CraftingItemSeen("CraftingItemSeen", {"craftingItemIds"}, Way::InPassing);
void CraftingUnlock(int32_t craftingRecipeId, Callback callback = {}, const Map& additionalParameters = {});

inline const Command<int32_t> DauberEquip("DauberEquip", {"typeId"});

// Today's game never sends these.
inline const Command<int32_t, int32_t> CollectionPresent("CollectionPresent", {"collectionItemId", "eventId"});
inline const Command<> CollectionOpenPresent("CollectionOpenPresent");
inline const Command<> ChestsOpen("ChestsOpen");
inline const Command<int32_t> DauberUnlock("DauberUnlock", {"typeId"});
inline const Command<> DauberSeen("DauberSeen");
inline const Command<> DauberSeenUnlock("DauberSeenUnlock");
}  // namespace Server

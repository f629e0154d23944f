#include "net/commands/progress/things.hpp"

#include "common/analytics/analytics_manager.hpp"

namespace {
const EnumNames<ServerBase::WorkersReference> referenceNames("WorkersReference",
                                                             {{"Any", ServerBase::WorkersReference::Any},
                                                              {"Specific", ServerBase::WorkersReference::Specific}});
}

void ServerBase::ItemConversionsRunGroup(int32_t conversionGroupId, Callback callback, bool getGroupInfo,
                                         bool mergePayouts, const Map& additionalParameters) {
    Map data = parameters({{"conversionGroupId", conversionGroupId}}, additionalParameters);
    if (getGroupInfo) data.set("groupInfo", "1");
    data.set("mergePayouts", toParameter(mergePayouts));
    syncRequest("ItemConversionsRunGroup", data, std::move(callback));
}

void ServerBase::CraftingRecipe(int32_t craftingRecipeId, Callback callback, bool craftAll) {
    Map report;
    DictionaryExtensions::AnalyticsDeltas(report, *TabulonML::Make(List()));
    report.set("craftingRecipeId", toParameter(craftingRecipeId));
    auto crafted = [report, callback = std::move(callback)](const ServerRequest& reply) {
        if (reply.wasSuccessful()) AnalyticsManager::LogEvent("craftItem", report);
        if (callback) callback(reply);
    };
    syncRequest("CraftingRecipe", parameters({{"craftingRecipeId", craftingRecipeId}, {"craftAll", craftAll}}),
                crafted);
}

void Server::CraftingUnlock(int32_t craftingRecipeId, Callback callback, const Map& additionalParameters) {
    send(Way::InPassing, "CraftingUnlock",
         addParameters(additionalParameters, {{"craftingRecipeId", craftingRecipeId}}), std::move(callback));
}

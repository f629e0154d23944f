#include "net/commands/social/clubs.hpp"

#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "net/commands/command_link.hpp"

void ServerBase::AlliancesCreate(const Text& name, int32_t joinRules, const Text& news, const Text& description,
                                 int32_t avatarId, int32_t minLevel, Callback callback, bool checkAfford, Action fail) {
    Map data = parameters({{"name", name},
                           {"joinRules", joinRules},
                           {"news", news},
                           {"description", description},
                           {"avatarId", avatarId},
                           {"minLevel", minLevel}});
    payFirst(
        TabulonML::Make(Helpers::settingString("alliance_create_cost_ml", "0")), checkAfford,
        [data, callback] { syncRequest("AlliancesCreate", data, callback); }, std::move(fail));
}

void ServerBase::AlliancesLeave(Callback onAfterProcess, Callback onBeforeProcess) {
    syncRequest("AlliancesLeave", {}, std::move(onAfterProcess), std::move(onBeforeProcess));
}
void ServerBase::AlliancesUpdateInfo(const std::optional<Text>& name, const std::optional<Text>& description,
                                     const std::optional<Text>& descriptionPrivate,
                                     const std::optional<int32_t>& joinRules, Callback callback) {
    Map changed;
    if (name) changed.set("name", *name);
    if (description) changed.set("description", *description);
    if (descriptionPrivate) changed.set("descriptionPrivate", *descriptionPrivate);
    if (joinRules) changed.set("joinRules", toParameter(*joinRules));
    syncRequest("AlliancesUpdateInfo", changed, std::move(callback));
}
void ServerBase::AlliancesAvatarUpload(std::string data, Callback callback) {
    upload("AlliancesAvatarUpload", std::move(data), std::move(callback));
}

void Server::ClubShopBuy(int32_t clubShopType, Callback callback, bool confirm, bool checkAfford) {
    TypeRowPtr item = TypeSelect::Select("shop_items", clubShopType);
    if (!item) throw GameError("the shop has no item " + std::to_string(clubShopType));
    auto buy = [=, cost = TabulonML::Make(item->getString("cost"))] {
        payFirst(cost, checkAfford,
                 [=] { syncRequest("ClubShopBuy", parameters({{"clubShopType", clubShopType}}), callback); });
    };
    if (!confirm) return buy();
    CommandLink::current().confirm("server_purchase_club_shop_item", buy);
}

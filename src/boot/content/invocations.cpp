/*
 * Queues the prefabs of the table rows that fit a placement and shows them one at a time. run
 * fills the queue through consider; next takes the front key and loads its pack if it has one;
 * show returns to next when the dialog closes. An empty queue ends in the callback. Nothing else
 * owns the object: the pointers captured by the load and close callbacks keep it alive between
 * steps.
 */
#include "boot/content/invocations.hpp"

#include "base/life/callback.hpp"
#include "common/game/session.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/templates/templates.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "net/commands/account/session.hpp"
#include "net/pipeline/server_time.hpp"

namespace AssetBundleLoader {
void Invocations::run(const Text& placement, Action callback) {
    auto run = std::make_shared<Invocations>();
    run->_callback = std::move(callback);
    // Without a player or the table the queue stays empty, and next calls back at once.
    if (Game::Me() && TypeSelect::Exists("asset_bundle_invocations"))
        for (const TypeRowPtr& row : TypeSelect::Select("asset_bundle_invocations")->rows())
            if (row->getString("placement") == placement) run->consider(*row);
    run->next();
}

void Invocations::consider(TypeRow& row) {
    int32_t now = ServerTime::Now(), end = row.getInt("end_time");
    if (row.getInt("start_time") >= now) return;
    TabulonRowPtr personal = Game::Me()->personal();
    // A unique name "spring" gives the counter "abi_spring" and the expiry "abi_spring_exp".
    std::string counter = "abi_" + row.getString("unique_name").string();
    // An end of 0 means no end. A row past its end is never queued; the server hears of it only if
    // the player has an expiry that has passed as well.
    if (end != 0 && now >= end) {
        if (int32_t expiry = personal->getInt(counter + "_exp"); expiry != 0 && expiry < now)
            ServerBase::AssetBundlesInvokerExpired();
        return;
    }
    if (personal->getInt(counter) >= row.getInt("max_invokes") || !row.getZML("req_ml")->canAfford()) return;
    // A missing or empty list excludes nobody; only a filled one that the player meets does.
    std::optional<List> against = row.getJsonList("anti_req_ml");
    if (against && !against->empty() && row.getZML("anti_req_ml")->canAfford()) return;
    ServerBase::AssetBundlesInvoked(row.id());
    _prefabKeys.push_back(row.getString("prefab"));
}

void Invocations::next() {
    if (_prefabKeys.empty()) return _callback ? _callback() : void();
    Text key = _prefabKeys.front();
    _prefabKeys.pop_front();
    TypeRowPtr row = Helpers::GetPrefabRow(key);
    Text pack = row ? TemplateSource(row->getRaw("path")).bundle : Text();
    if (pack.empty()) return show(key);
    // Serves as both callbacks of the load, so the pack's presence decides: without it this key is
    // dropped and the next one has its turn.
    Action loaded = [self = shared_from_this(), key, pack] { BundleExists(pack) ? self->show(key) : self->next(); };
    LoadAssetBundle(pack, loaded, loaded);
}

void Invocations::show(const Text& prefabKey) {
    auto* modal = Helpers::CreatePrefab<MonoModal>(prefabKey);
    if (!modal) return next();
    // A second close event would otherwise take another key from the queue while a dialog is still
    // open.
    modal->onClose.add(once([self = shared_from_this()] { self->next(); }));
    modal->setTypeRow(Helpers::GetPrefabRow(prefabKey));
    modal->make();
}
}  // namespace AssetBundleLoader

/*
 * Supplies three steps of the start-up: loading the first packs, clearing the cache of web
 * pictures, and cleaning the cache of packs. The table at the end ties each function to its
 * operation. The pack step is asynchronous and goes on only by calling onEnd, possibly after
 * several tries; the other two are finished when they return.
 */
#include "base/life/callback.hpp"
#include "base/life/guard.hpp"
#include "common/base/versions.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/remote/remote_image_loader.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "engine/files/files.hpp"
#include "engine/files/settings.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/root/start_up.hpp"
#include "net/pipeline/server_time.hpp"

namespace {
// A player may go on without a pack that does not come: whoever needs it asks for it again.
void assetBundles(Action onEnd) {
    AssetBundleLoader::LoadForBootstrap([onEnd] {
        // The load calls back without saying how it went, so the count of packs still to be
        // fetched tells: 0 means that all came.
        if (AssetBundleLoader::bundlesAvailable(AssetBundleLoader::LoadingType::Bootstrap) == 0) return onEnd();
        ModalConfirm1::Make(StringLocalized("pack_failed"), [onEnd](ModalConfirm1& modal) {
            // The button only sets this shared flag, and the dialog's closing acts on it. Thus
            // either a new try or onEnd follows, not both, and closing without a choice counts as
            // going on.
            auto again = std::make_shared<bool>();
            modal.initYesButtonText(StringLocalized("button_try_again"))
                .initNoButtonText(StringLocalized("button_continue"))
                .initYesButtonCallback([again] { *again = true; });
            modal.onClose.add([again, onEnd] { *again ? assetBundles(onEnd) : onEnd(); });
        });
    });
}

// A stored "1.2.0" under a running "1.3.0" is older and gives true. A version that cannot be
// compared counts as outdated, so the cache is cleared rather than kept.
bool updatedSince(const std::string& version) {
    try {
        return Helpers::CompareVersions(version, Config::FullVersion()) == Helpers::VersionComparison::Older;
    } catch (const GameError&) {
        return true;
    }
}

// Pictures from the web go every so often, and with each new version of the game.
void clearCacheOperation() {
    // 0 turns clearing off altogether, even after a new version.
    int32_t every = Helpers::settingInt("cache_clear_time", 0);
    if (every == 0) return;
    Settings& device = Settings::current();
    // Last cleared at 1000 with an interval of 600, it is due from 1601 on.
    bool due = device.integer("lastCacheClear") + every < ServerTime::Now();
    if (!due && !updatedSince(device.text("lastClearVersion", "0.0.0"))) return;

    // Only the first part of the path is used: "a/b" gives "a", so everything beneath that top
    // folder goes.
    std::string_view folder = RemoteImageLoader::CachePath.substr(0, RemoteImageLoader::CachePath.find('/'));
    if (!Files::cache().list(folder).empty()) {
        Files::cache().remove(folder);
        Helpers::Log("Users cache was cleared.");
    }
    // Noted even when the folder was empty, or the check would come out as due at every start.
    device.set("lastCacheClear", int64_t{ServerTime::Now()} + 1);
    device.set("lastClearVersion", Config::FullVersion());
}

void offLoadBundles() {
    if (TypeSelect::Exists("asset_bundles")) AssetBundleLoader::CleanCache();
}

const StartUp::Step packSteps[] = {
    {StartUp::Operation::AssetBundles, assetBundles},
    {StartUp::Operation::ClearCache, clearCacheOperation},
    {StartUp::Operation::OffLoadBundles, offLoadBundles},
};
}  // namespace

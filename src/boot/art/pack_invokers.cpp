#include "common/game/session.hpp"
#include "common/platform/navigation.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/remote/remote_image_loader.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/live/row_set.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/loading/modal_asset_bundle_loading.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/dialogs/find_dialog.hpp"
#include "framework/screens/context.hpp"
#include "sync/events/event_sync.hpp"
#include "sync/unlocks/feature_unlocks_sync.hpp"

// Components for screens that bring packs and pictures up to date.

// The screen that is shown while the player changes: it only waits.
class LoaderInvoker : public Component {
    REGISTERED_CLASS
private:
    void onCreated() override { ModalAssetBundleLoading::Make(ModalAssetBundleLoading::LoadType::Spin); }
};

// The screen after that: fetches the packs that the new player starts with, and goes on to his lobby.
class LoadAssetInvoker : public Component {
    REGISTERED_CLASS
private:
    static constexpr int32_t RiggedCutsceneTutorialKey = 599;

    void onStarted() override {
        Action goOn = whileAlive(this, [this] { endOfFrame(leave); });
        if (AssetBundleLoader::bundlesAvailable(AssetBundleLoader::LoadingType::Bootstrap) == 0) return goOn();
        showDownloads();
        AssetBundleLoader::LoadForBootstrap(goOn);
    }

    static void showDownloads() {
        constexpr auto bundles = ModalAssetBundleLoading::LoadType::Bundles;
        auto* shown = findDialog<ModalAssetBundleLoading>();
        shown ? shown->setLoadingType(bundles) : ModalAssetBundleLoading::Make(bundles);
    }

    static void leave() {
        if (Helpers::settingInt(Constants::Settings::FTUERiggedProgression) == 1) {
            Text opening = Helpers::settingString(RiggedCutsceneTutorialKey);
            if (Helpers::TutorialAvailableFromKey(opening)) return Helpers::TriggerTutorialWithKey(opening);
        }
        MonoModal::CloseAll();
        Helpers::reloadContext();
    }
};

// In the lobby: once events have opened for the player, their packs may be among those of the start.
class EventBundleLoader : public Component {
    REGISTERED_CLASS
private:
    static inline PerWorld<bool> _hasRun;

    void onStarted() override { FeatureUnlocksSync::Instance().syncfeatureUnlock(load); }

    static void load() {
        using Constants::FeatureUnlocks::EventBundlesId;
        if (*_hasRun || Game::Me()->getRowSet("feature_unlocks")->getOrCreate(EventBundlesId)->getInt("unlocked") != 1)
            return;
        *_hasRun = true;
        Helpers::Log("Run Event Bundle Loader in Lobby");
        AssetBundleLoader::LoadForBootstrap({});
    }
};

// In the lobby: fetches the pictures of the keepsakes that clubs are collecting, before anybody looks at them.
class EventArtLoading : public Component {
    REGISTERED_CLASS
private:
    void onStarted() override {
        constexpr int32_t collectionEvent = 1;
        auto* events = Context::Get<EventSync>();
        if (!events) return;
        for (const EventSync::Event* event : events->events())
            if (event->type() && event->type()->id() == collectionEvent) preload(event->subType());
    }

    static void preload(int32_t collection) {
        for (TypeRow& item : TypeSelect::Select("club_collection_items"))
            if (item.getInt("collection") == collection) RemoteImageLoader::Preload(item.getString("sprite"));
    }
};

const ClassInfo LoaderInvoker::info("LoaderInvoker", &Component::info, makes<LoaderInvoker>());
const ClassInfo LoadAssetInvoker::info("LoadAssetInvoker", &Component::info, makes<LoadAssetInvoker>());
const ClassInfo EventBundleLoader::info("EventBundleLoader", &Component::info, makes<EventBundleLoader>());
const ClassInfo EventArtLoading::info("EventArtLoading", &Component::info, makes<EventArtLoading>());

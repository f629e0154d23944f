#pragma once

#include "framework/dialogs/mono_modal.hpp"

class Image;
class PolishingTextTween;

// Shown while the packs of the start are brought up to date in the middle of the game, as after a switch of account. It
// never closes by itself: whoever opens it closes it.
class ModalAssetBundleLoading : public MonoModal {
    REGISTERED_CLASS
public:
    enum class LoadType { Spin, Bundles };
    class ParentState;
    class StateSpinLoading;
    class StateBundleLoading;

    static void Make(LoadType type, Step<ModalAssetBundleLoading> initialization = {},
                     const Text& prefabKey = "modal_asset_bundle_loading");
    void setLoadingType(LoadType type);

    void make() override;
    void processInput() override {}

private:
    void determineState();

    Ref<Object> _loadDisplay;  // seen only when there is something to fetch
    LoadType _loadingType = LoadType::Spin;
};

// A bar that follows the running download, and the count of packs that have come since it appeared.
class SharedProgressBarAssetBundleDownload : public MonoStateMachine {
    REGISTERED_CLASS
public:
    void dispose() { _downloads.disconnect(); }

    // Makes a counter read "Page 2 of 5", where 5 is what the start still lacks.
    static void countPacks(PolishingTextTween& counter);

private:
    void onCreated() override;
    void showProgress(float progress);

    Ref<Image> _progress;
    Ref<PolishingTextTween> _assetBundleText;
    int32_t _bundlesLoadedPrev = 0;
    ScopedConnection _downloads;
};

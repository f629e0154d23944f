#pragma once

#include "framework/dialogs/mono_modal.hpp"

class SharedEventLoadingScreen;

// Covers the screen while the packs for the next dialog are fetched, then calls back and closes. A player who closes it
// himself has changed his mind, and nobody is called.
class ModalLoadingFullscreen : public MonoModal {
    REGISTERED_CLASS
public:
    static void Make(std::vector<Text> bundles, Action callback, Step<ModalLoadingFullscreen> initialization = {},
                     const Text& prefabKey = "modal_loading_fullscreen");
    ModalLoadingFullscreen& initialize(std::vector<Text> bundles, Action callback);

    void make() override;
    void tapClose() { close(); }

private:
    void handleLoadComplete();

    Ref<SharedEventLoadingScreen> _sharedBundleLoader;
    std::vector<Text> _bundleReqs;
    Action _callback;
};

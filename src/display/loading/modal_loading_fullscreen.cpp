/*
 * Holds the player at a loading screen until a list of packs is there, then runs a callback and
 * closes. Make() stores the list and the callback through initialize(), and make() hands the list
 * to the shared loading screen, which reports back to handleLoadComplete() once every pack is
 * loaded.
 */
#include "display/loading/modal_loading_fullscreen.hpp"

#include "base/life/guard.hpp"
#include "display/loading/shared_event_loading_screen.hpp"

const ClassInfo ModalLoadingFullscreen::info("ModalLoadingFullscreen", &MonoModal::info,
                                             makes<ModalLoadingFullscreen>(),
                                             {field("_sharedBundleLoader",
                                                    &ModalLoadingFullscreen::_sharedBundleLoader)},
                                             {method("tapClose", &ModalLoadingFullscreen::tapClose)});

void ModalLoadingFullscreen::Make(std::vector<Text> bundles, Action callback,
                                  Step<ModalLoadingFullscreen> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalLoadingFullscreen>(
        [=](ModalLoadingFullscreen& modal) {
            modal.initialize(bundles, callback);
            if (initialization) initialization(modal);
        },
        prefabKey);
}

ModalLoadingFullscreen& ModalLoadingFullscreen::initialize(std::vector<Text> bundles, Action callback) {
    _bundleReqs = std::move(bundles);
    _callback = std::move(callback);
    return *this;
}

void ModalLoadingFullscreen::make() {
    MonoModal::make();
    // Needs the list from initialize(). When a pack fails this callback does not come, so the
    // dialog stays until a retry succeeds or it is closed.
    _sharedBundleLoader->loadBundles(_bundleReqs, [this] { handleLoadComplete(); });
}

void ModalLoadingFullscreen::handleLoadComplete() {
    // The packs can still arrive after tapClose(), and then the callback must not run.
    if (closing()) return;
    // Runs while this dialog is still open. Without a callback the dialog just closes.
    if (_callback) guard("after packs", _callback);
    close();
}

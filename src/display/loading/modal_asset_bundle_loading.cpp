/*
 * Shows the progress of pack downloads, in two independent parts. The dialog switches between a
 * spinning and a bundle view by its load type, and shows its load display only while start-up
 * packs are missing. The progress bar listens to the loader's progress event and counts the packs
 * that have arrived since it was created.
 */
#include "display/loading/modal_asset_bundle_loading.hpp"

#include "common/localization/string_localized.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "engine/draw/image.hpp"
#include "fx/text/polishing_text_tween.hpp"

// These states add no behaviour of their own here; they are the types that determineState()
// switches between.
class ModalAssetBundleLoading::ParentState : public StateOf<ModalAssetBundleLoading> {};
class ModalAssetBundleLoading::StateSpinLoading : public ParentState {};
class ModalAssetBundleLoading::StateBundleLoading : public ParentState {};

const ClassInfo ModalAssetBundleLoading::info("ModalAssetBundleLoading", &MonoModal::info,
                                              makes<ModalAssetBundleLoading>(),
                                              {field("_loadDisplay", &ModalAssetBundleLoading::_loadDisplay)});
const ClassInfo SharedProgressBarAssetBundleDownload::info(
    "SharedProgressBarAssetBundleDownload", &MonoStateMachine::info, makes<SharedProgressBarAssetBundleDownload>(),
    {field("_progress", &SharedProgressBarAssetBundleDownload::_progress),
     field("_assetBundleText", &SharedProgressBarAssetBundleDownload::_assetBundleText)});

namespace {
int32_t startUpPacksMissing() {
    return AssetBundleLoader::bundlesAvailable(AssetBundleLoader::LoadingType::Bootstrap);
}
}  // namespace

void ModalAssetBundleLoading::Make(LoadType type, Step<ModalAssetBundleLoading> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalAssetBundleLoading>(
        [=](ModalAssetBundleLoading& modal) {
            // Sets the view before the caller's step, which can still change it through
            // setLoadingType().
            modal.setLoadingType(type);
            if (initialization) initialization(modal);
        },
        prefabKey);
}

void ModalAssetBundleLoading::make() {
    // Decided once, as the dialog is made; packs that arrive later do not hide it again.
    _loadDisplay->setActive(startUpPacksMissing() > 0);
    MonoModal::make();
}

void ModalAssetBundleLoading::setLoadingType(LoadType type) {
    _loadingType = type;
    determineState();
}

void ModalAssetBundleLoading::determineState() {
    if (_loadingType == LoadType::Spin) toState<StateSpinLoading>();
    if (_loadingType == LoadType::Bundles) toState<StateBundleLoading>();
}

void SharedProgressBarAssetBundleDownload::countPacks(PolishingTextTween& counter) {
    constexpr std::string_view number = "#";
    // The sign stands in for the number that changes, and the line is then split around it. "Page
    // # of 5" becomes "Page " and " of 5", with room for the counter's value in between, wherever
    // a language puts it.
    std::string line = StringLocalized("loading_files", {number, startUpPacksMissing()}).value().string();
    size_t at = line.find(number);
    // If the localized line lacks the sign, the counter keeps the text it has.
    if (at != line.npos) counter.setText(line.substr(0, at), line.substr(at + number.size()));
}

void SharedProgressBarAssetBundleDownload::onCreated() {
    MonoStateMachine::onCreated();
    // Must come before showProgress(), which subtracts it: with 12 packs loaded at this point and
    // 14 later, the counter reads 2.
    _bundlesLoadedPrev = AssetBundleLoader::bundlesLoaded();
    countPacks(*_assetBundleText);
    showProgress(0);
    // Kept in a member so that dispose() can end the subscription.
    _downloads =
        AssetBundleLoader::OnBundleDownloadProgress->add(this, &SharedProgressBarAssetBundleDownload::showProgress);
}

void SharedProgressBarAssetBundleDownload::showProgress(float progress) {
    if (!_progress || !_assetBundleText) return;
    _progress->setFillAmount(progress);
    _assetBundleText->setValue(AssetBundleLoader::bundlesLoaded() - _bundlesLoadedPrev);
}

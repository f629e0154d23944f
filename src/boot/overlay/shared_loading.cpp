#include "boot/overlay/shared_loading.hpp"

#include "base/value/json.hpp"
#include "boot/sequence/boot_strap.hpp"
#include "common/game/session.hpp"
#include "common/localization/localizations.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_data_loader.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/loading/modal_asset_bundle_loading.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/net/http.hpp"
#include "engine/particles/particles.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "framework/root/game.hpp"
#include "fx/skeleton/skeleton_animation_controller.hpp"
#include "fx/text/polishing_text_loop.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "services/support/modal_support.hpp"
#include "services/support/support_manager.hpp"

const ClassInfo SharedLoading::info("SharedLoading", &Component::info, makes<SharedLoading>(),
                                    {field("_bar", &SharedLoading::_bar),
                                     field("_fileFill", &SharedLoading::_fileFill),
                                     field("_progressBar", &SharedLoading::_progressBar),
                                     field("_fileBar", &SharedLoading::_fileBar),
                                     field("_progressEffectHolder", &SharedLoading::_progressEffectHolder),
                                     field("_progressEffect", &SharedLoading::_progressEffect),
                                     field("_particleEffect", &SharedLoading::_particleEffect),
                                     field("_loadingText", &SharedLoading::_loadingText),
                                     field("_loadingSuffix", &SharedLoading::_loadingSuffix),
                                     field("_assetBundleText", &SharedLoading::_assetBundleText),
                                     field("_background", &SharedLoading::_background),
                                     field("_buttonContactRect", &SharedLoading::_buttonContactRect),
                                     field("_logo", &SharedLoading::_logo),
                                     field("_logoSkeletonController", &SharedLoading::_logoSkeletonController),
                                     field("_backgroundCanvas", &SharedLoading::_backgroundCanvas),
                                     field("_backgroundCanvasBlack", &SharedLoading::_backgroundCanvasBlack),
                                     field("_deepLinkListener", &SharedLoading::_deepLinkListener),
                                     field("_zoomScale", &SharedLoading::_zoomScale),
                                     field("_zoomScaleTime", &SharedLoading::_zoomScaleTime),
                                     field("_logoEndPosition", &SharedLoading::_logoEndPosition),
                                     field("_logoAnimationCurve", &SharedLoading::_logoAnimationCurve),
                                     field("_contactButtonCurve", &SharedLoading::_contactButtonCurve)},
                                    {method("tapHelp", &SharedLoading::tapHelp)});
const ClassInfo SharedLogoAnimation::info("SharedLogoAnimation", &Component::info, makes<SharedLogoAnimation>());

namespace {
PerWorld<Ref<SharedLoading>> theOverlay;

void moveToLayer(Object& object, CanvasManager::Layer layer) {
    TransformExtensions::SetCanvasLayer(object, layer);
    object.stretch();
}

// What somebody writes while the game loads is finished over the lobby.
void staysOverScreens(MonoModal& letter) {
    auto moveTo = [&letter](CanvasManager::Layer layer) {
        letter.setLayer(layer);
        if (letter.blocker()) letter.blocker()->setBlockerBehindModal();
    };
    Game::OnBeforeSceneReload->add(&letter, [moveTo] { moveTo(CanvasManager::Layer::DoNotDestroy); });
    Game::OnContextChange->add(&letter, [moveTo](Object*, Object*) { moveTo(CanvasManager::Layer::Modal); });
}

// Nobody is signed in yet, so the table cannot choose. A plain text is English, and for those who read that.
Text inShownLanguage(const Value& message) {
    Text code = Localizations2::ShownLanguageCode();
    Value translations = message.ifText() ? Json::read(message.text()) : message;
    if (translations.ifMap()) return translations[code.view()].text();
    return code == "en" ? Text(message.text()) : Text();
}
}  // namespace

SharedLoading* SharedLoading::Make() {
    auto* overlay = Helpers::Create<SharedLoading>("Shared/sharedLoading");
    if (overlay) overlay->make();
    return overlay;
}

SharedLoading* SharedLoading::instance() {
    return theOverlay->get();
}

void SharedLoading::onCreated() {
    _backgroundCanvasBlack->setAlpha(0);
    _buttonContactRect->setActive(false);
    _logoSkeletonController->object().setActive(false);
}

void SharedLoading::make() {
    *theOverlay = this;
    if (auto links = _deepLinkListener.get()) links->copy();  // nobody knows how long the start may take
    moveToLayer(object(), CanvasManager::Layer::TopMost);
    _bar->setFillAmount(0);
    _progressEffect->setAnchoredPosition({});
    _particleEffect->play();
    _fileBar->setActive(false);
    _backgroundScale = tween::scaleTo(_background, _zoomScale, _zoomScaleTime);

    auto follow = [this](auto& event, auto handler) { _untilDisposed.emplace_back(event.add(this, handler)); };
    follow(*BootStrap::OnBegin, [this] { _steps = BootStrap::Singleton()->layerCount(); });
    follow(*BootStrap::OnLayerComplete, &SharedLoading::progress);
    follow(*AssetBundleLoader::OnBundleDownloadStarted, [this](const Text&) { downloadStarted(); });
    follow(*AssetBundleLoader::OnBundleDownloadProgress, &SharedLoading::downloadProgress);
    follow(*AssetBundleLoader::OnBundleDownloadCompleted, [this](const Text&) { _fileBar->setActive(false); });
    follow(TypeDataLoader::OnTypeDataLoaded(), &SharedLoading::startLoadingText);
    follow(*Game::onMaintenanceMode, &SharedLoading::disableSupport);
    follow(*MonoModal::OnModalOpen, [this](MonoModal&) { goBehindDialogs(); });
}

// The last layer is not waited for, so the one before it fills the bar.
void SharedLoading::progress() {
    if (++_curProgress == _steps) _particleEffect->stop();
    float share = _curProgress + 1 >= _steps ? 1 : static_cast<float>(_curProgress) / static_cast<float>(_steps);
    fillTo(share, _curProgress + 1 == _steps ? 0.35 : 0.25);
}

// What a layer waits for may travel for long: the bar shows how much of it has come.
void SharedLoading::onFrame() {
    constexpr double noticeable = 0.005;
    double share = (static_cast<double>(_curProgress) + Http::current().progress()) / static_cast<double>(_steps);
    if (_curProgress > 0 && share > _share + noticeable) fillTo(static_cast<float>(share), 0.25);
}

void SharedLoading::fillTo(float share, double seconds) {
    if (share <= _share) return;
    _share = share;
    _barMotion.kill();
    _barMotion = Sequence(this);
    _barMotion.append(tween::fillTo(_bar, share, seconds))
        .join(tween::moveXTo(_progressEffect, share * _progressEffectHolder->rect().width, seconds));
}

// Packs that follow in the background are none of the player's business.
void SharedLoading::downloadStarted() {
    if (AssetBundleLoader::bundlesAvailable(AssetBundleLoader::LoadingType::Bootstrap) == 0) return;
    if (!std::exchange(_loadingBarTextSet, true)) SharedProgressBarAssetBundleDownload::countPacks(*_assetBundleText);
    _fileBar->setActive(true);
    downloadProgress(0);
}

void SharedLoading::downloadProgress(float share) {
    _fileFill->setFillAmount(share);
    _assetBundleText->setValue(AssetBundleLoader::bundlesLoaded());
}

// Comes again when a first start did not get its tables: until then there is no form for a letter, either.
void SharedLoading::startLoadingText() {
    if (!TypeSelect::Singleton().loaded()) return;
    _buttonContactRect->setActive(!_supportDisabled);

    std::vector<Text> messages;
    if (TypeSelect::Exists("loading_messages"))
        for (const TypeRowPtr& row : TypeSelect::Select("loading_messages")->rows())
            if (Text message = inShownLanguage(row->getRaw("message")); !message.empty()) messages.push_back(message);
    double seconds = Helpers::settingFloat("loading_messages_duration", 0);
    if (messages.empty() || seconds <= 0) return;
    _loadingText->setText(std::move(messages), -1, seconds, true);
    _loadingSuffix->setText({"", ".", "..", "..."}, -1, seconds * 0.125, false);
    _loadingText->loopText();
    _loadingSuffix->loopText();
}

void SharedLoading::disableSupport() {
    _supportDisabled = true;
    _buttonContactRect->setActive(false);
}

void SharedLoading::tapHelp() {
    goBehindDialogs();
    nextFrame(
        [] { SupportManager::isUsedHere() ? SupportManager::openSupport() : ModalSupport::Make(staysOverScreens); });
}

void SharedLoading::goBehindDialogs() {
    moveToLayer(object(), CanvasManager::Layer::Modal);
    object().toBack();
}

void SharedLoading::dispose() {
    constexpr double logoSeconds = 3;
    _backgroundScale.kill();
    _untilDisposed.clear();

    TabulonMLPtr seesLogoMove = Helpers::settingZML(FtueRec, 1);
    if (!seesLogoMove || !seesLogoMove->canAfford()) return exitWhenFull();
    _logo->setEnabled(false);
    _logoSkeletonController->object().setActive(true);
    _logoSkeletonController->playCustom(
        "intro_stroke", false, whileAlive(this, [this] { _logoSkeletonController->playCustom("idle_stroke", true); }));
    afterSeconds(logoSeconds, [this] { exitWhenFull(); });
}

void SharedLoading::exitWhenFull() {
    if (_bar->fillAmount() >= 1) return playExit();
    afterSeconds(0.5, [this] { exitWhenFull(); });
}

void SharedLoading::playExit() {
    float below = _buttonContactRect->anchoredPosition().y - 300;
    Sequence(this)
        .append(
            tween::moveBy(_buttonContactRect, {500, 0}, 0.5).ease(AnimationCurveLibrary::GetCurve(_contactButtonCurve)))
        .join(tween::moveYTo(_progressBar, below, 0.5))
        .join(tween::moveYTo(&_logo->object(), _logoEndPosition, 1)
                  .ease(AnimationCurveLibrary::GetCurve(_logoAnimationCurve)))
        .join(tween::fadeTo(_backgroundCanvasBlack, 1, 0.5))
        .insertCall(0.5,
                    [this] {
                        _backgroundCanvas->setAlpha(0);
                        _backgroundCanvas->setTakesTaps(false);
                    })
        .insert(0.5, tween::fadeTo(_backgroundCanvasBlack, 0, 1))
        .insertCall(1.25, [this] { object().destroy(); });
}

SharedLogoAnimation* SharedLogoAnimation::Make() {
    return Helpers::Create<SharedLogoAnimation>("shared/sharedLogoAnimation");
}

void SharedLogoAnimation::onStarted() {
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::TopMost);
    Game::OnContextChange->add(this, [this](Object*, Object* opened) {
        if (opened->name() == "contextLobby" || opened->name() == User::getLobbyContext()) object().destroy();
    });
}

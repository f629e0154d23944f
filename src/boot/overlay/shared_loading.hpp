#pragma once

#include "engine/motion/sequence.hpp"
#include "engine/template/template.hpp"
#include "fx/tween/named_eases.hpp"

class CanvasGroup;
class Image;
class Particles;
class PolishingTextLoop;
class PolishingTextTween;
class SkeletonAnimationController;

// What the player sees from the first frame to the first screen: a bar that grows with each layer of the start and with
// what arrives meanwhile, a small one while packs come, and tips to read. It lies over everything but dialogs, and
// takes itself away when it is told to.
class SharedLoading : public Component {
    REGISTERED_CLASS
public:
    static constexpr int32_t FtueRec = 660;  // the setting that says who sees the logo move

    static SharedLoading* Make();
    static SharedLoading* instance();  // until it has gone

    void dispose();
    void disableSupport();
    void tapHelp();

private:
    void onCreated() override;
    void onFrame() override;
    void make();
    void progress();
    void fillTo(float share, double seconds);
    void downloadStarted();
    void downloadProgress(float share);
    void startLoadingText();
    void goBehindDialogs();
    void exitWhenFull();
    void playExit();

    // Authored.
    Ref<Image> _bar, _fileFill;
    Ref<Object> _progressBar, _fileBar, _progressEffectHolder, _progressEffect;
    Ref<Particles> _particleEffect;
    Ref<PolishingTextLoop> _loadingText, _loadingSuffix;
    Ref<PolishingTextTween> _assetBundleText;
    Ref<Object> _background, _buttonContactRect;
    Ref<Image> _logo;  // at rest; the puppet below it takes its place
    Ref<SkeletonAnimationController> _logoSkeletonController;
    Ref<CanvasGroup> _backgroundCanvas, _backgroundCanvasBlack;
    TemplateRef _deepLinkListener;
    float _zoomScale = 1.5f, _zoomScaleTime = 35, _logoEndPosition = 180;
    AnimationEase _logoAnimationCurve = AnimationEase::EaseOut, _contactButtonCurve = AnimationEase::EaseIn1;

    size_t _steps = 1, _curProgress = 0;
    float _share = 0;  // of the bar, as it is or will be in a moment; it only grows
    bool _loadingBarTextSet = false, _supportDisabled = false;
    Tween _backgroundScale;
    Sequence _barMotion;
    std::vector<ScopedConnection> _untilDisposed;
};

// The logo by itself, over everything, until the lobby opens.
class SharedLogoAnimation : public Component {
    REGISTERED_CLASS
public:
    static SharedLogoAnimation* Make();

private:
    void onStarted() override;
};

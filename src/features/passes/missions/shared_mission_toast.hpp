#pragma once

#include "common/audio/clip_field.hpp"
#include "data/live/row.hpp"
#include "engine/draw/image.hpp"
#include "features/toasts/toast.hpp"

class Button;
class Label;
class Particles;
class PolishingTextTween;

// Tells that a mission is done: it drops in, counts up to the target, cheers and leaves, all by itself.
// Its frame shows the mission's priority. Where a setting allows it, a tap opens the "modal" of its row in "prefabs".
class SharedMissionToast : public Toast {
    REGISTERED_CLASS
public:
    struct Options {
        int32_t progressPrev = 0;  // where the count begins
        bool isInteractable = false;
        Action preFinishCallback = {}, postFinishCallback = {};  // as it leaves, and when it has left
    };
    static SharedMissionToast* Make(const Text& prefabKey, const TabulonRowPtr& mission, Options options);
    void tapCollect();

protected:
    virtual void showFrame(int32_t priority);
    virtual void showCompletedFrame(int32_t priority);

    // Authored.
    Ref<Image> _frame;
    float _completeDelay = 0;  // between the full bar and the cheer

private:
    class StateProgress : public MonoState {};
    class StateComplete : public MonoState {};

    void make(const TabulonRowPtr& mission, Options options);
    void appear() override { doToast(); }
    void wasLookedAt() override;
    void onDestroyed() override;
    void doToast();
    void showProgress();  // as it was before
    void closeToast();
    void finishUp();
    void tellServer();

    // Authored.
    Ref<Object> _toastContainer;
    Ref<Button> _toastButton;
    Ref<Image> _progressBar, _icon;
    Ref<PolishingTextTween> _progress;
    Ref<Label> _missionText;
    Ref<Particles> _burst;
    SoundClipPtr _completeSfx;
    std::vector<SpritePtr> _sprites;  // frames for priorities 1 to 3, and for a completed mission
    bool _useCommonColour = false;
    Colour _commonColour;
    float _toastStayDownDelay = 1, _fillDuration = 2;

    TabulonRowPtr _mission;
    Map _data;
    Options _options;
    int32_t _finalTarget = 1;
    bool _leaving = false;
};

// The same with one frame for all, which may change its colour.
class SharedMissionToastV2 : public SharedMissionToast {
    REGISTERED_CLASS
public:
    SharedMissionToastV2() { _completeDelay = 1; }

private:
    void showFrame(int32_t) override {}
    void showCompletedFrame(int32_t) override;

    // Authored.
    bool _useCompleteColor = false;
    Colour _completeColor;
};

#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/scene/component.hpp"

// The sounds of one object: when it appears, when it is tapped or switched, and when it goes. A button that has one
// keeps silent where it says nothing.
//
//   "SoundComponent": {"_onClick": {"clips": ["effects/tap-primary"], "volumes": [1]}}
class SoundComponent : public Component {
    REGISTERED_CLASS
public:
    struct SoundEventData {
        std::vector<SoundClipPtr> clips;  // one of them, at random
        std::vector<float> volumes;       // one for each; those without one play at `volume`
        float volume = 0.5f;
        bool playAll = false;  // all of them, in full
        bool required = true;  // else it is off

        bool active() const { return required && !clips.empty(); }
        void play() const;
    };

private:
    void onCreated() override;
    void onStarted() override;
    void onDestroyed() override;

    SoundEventData _onStart, _onClick, _onSwitchOff, _onDestroy;
};

// The older form, with any number of entries for each moment, and some that others play by their place.
class SoundEffectPlayer : public Component {
    REGISTERED_CLASS
public:
    struct SoundEventData {
        std::vector<SoundClipPtr> clips;  // all of them
        std::vector<float> volumes;       // 1 where there is none
        bool required = true;
    };

    void OnClick() { play(_clickEffects); }
    void playSoundFromCache(int index);

private:
    void onCreated() override;
    void onStarted() override { play(_startEffects); }
    void onDestroyed() override { play(_destroyEffects); }
    static void play(const std::vector<SoundEventData>& effects);

    std::vector<SoundEventData> _startEffects, _clickEffects, _destroyEffects, _soundCache;
};

// What the player hears of the interface itself: taps on buttons that have no sound of their own, and dialogs that come
// and go.
class InterfaceSounds : public Component {
    REGISTERED_CLASS
    void onCreated() override;
    void dialogMoved(const Text& sound);

    int64_t _lastMove = 0;  // a frame: when several dialogs come and go at once, one is heard
};

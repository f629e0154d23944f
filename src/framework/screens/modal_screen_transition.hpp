#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "framework/input/back_receiver.hpp"

class Image;
class QuickAnimation;

// The curtain that comes down over a switch of screens, and takes all taps and the back key meanwhile. There is one,
// which outlives screens. Whoever switches covers; the new screen uncovers when it has something to show.
class ModalScreenTransition : public Component, public IBackReceiver {
    REGISTERED_CLASS
public:
    static void cover(Action whenCovered, bool adWatch = false);
    static void uncover();  // nothing, when it never came down

    static ModalScreenTransition* Singleton();  // made when first asked for; none without its template
    static bool isScreenCovered();              // until it is all the way up again
    static bool isAdWatch();
    // Where a dialog goes that must be seen at once: over the curtain, when that is down.
    static CanvasManager::Layer topLayer();
    static bool isAway();  // it neither covers nor moves
    // At once, or when a curtain that is in the way has gone: for dialogs that would go with the old screen.
    static void whenAway(Action call);

    void transitionIntro(bool adWatch = false);  // for an advertisement it says so
    void transitionOutro();                      // one that is still coming down gets there first
    Event<> onIntroComplete;                     // forgets its handlers each time
    Event<> onOutroComplete;

    void processBackInput() override {}  // nobody has seen yet what would close or ask behind it

private:
    void onCreated() override;
    void showHem(Object* hem);
    void introComplete();
    void outroComplete();

    // Authored. The two layers carry the hem, one while the curtain falls and one while it rises: their pivots move
    // them by the cloth's height.
    Ref<Image> _backgroundImage;
    Ref<Object> _skeletonStarsCloudsUp, _skeletonStarsCloudsDown;
    Ref<Object> _shown, _decoration;  // of the cloth; and what lies on all of it
    Ref<Object> _starPattern, _adWatchText;
    Ref<QuickAnimation> _logoAnimation;
    SoundClipPtr _loadingPageInSfx;

    Sequence _move;
    Tween _drift;
    bool _covering = false, _covered = false, _adWatch = false;
};

#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"

// The curtain that comes down over a switch of screens, and takes all taps meanwhile. There is one, which outlives
// screens. Whoever switches covers; the new screen uncovers when it has something to show.
class ModalScreenTransition : public Component {
    REGISTERED_CLASS
public:
    static void cover(Action whenCovered);
    static void uncover();  // nothing, when it never came down

    static ModalScreenTransition* Singleton();  // made when first asked for; none without its template
    static bool isScreenCovered();

    void transitionIntro();
    void transitionOutro();
    Event<> onIntroComplete;  // forgets its handlers each time
    Event<> onOutroComplete;

private:
    void introComplete();
    void outroComplete();

    // Authored.
    Ref<Object> _curtain, _starPattern;
    SoundClipPtr _loadingPageInSfx;

    Sequence _move;
    bool _covered = false;
};

#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/scene/object.hpp"

class RainbowStage;

// The triumph over a bonus game that was won: a rainbow with its title and a crown, in falling confetti. Games take it
// as the last child of their dialog and fade it out with the rest:
//   SharedMiniGameEndTitle::MakeOver(object())->startSuccessSequence();
class SharedMiniGameEndTitle : public Component {
    REGISTERED_CLASS
public:
    static SharedMiniGameEndTitle* Make();
    static SharedMiniGameEndTitle* MakeOver(Object& dialog);  // stretched over it

    void startSuccessSequence();

private:
    // Authored.
    Ref<RainbowStage> _stage;
    Ref<Object> _crown;
    SoundClipPtr _successSfx;
};

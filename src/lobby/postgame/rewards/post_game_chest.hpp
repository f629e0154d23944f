#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/scene/object.hpp"

class Particles;
class SkeletonAnimationController;

// The big chest after a round, and its three moves.
class PostGameChest : public Component {
    REGISTERED_CLASS
public:
    Sequence drop();  // from above the screen to where it stands
    Sequence open();  // rattles first; ends as the lid flies up
    Sequence pop();   // something jumps out

private:
    // Authored.
    Ref<Object> _body, _closed, _open, _light, _shadow;
    Ref<Particles> _sparks;
    Ref<SkeletonAnimationController> _circlePop;
    SoundClipPtr _chestDropSFX, _chestOpenSFX;

    std::optional<Vec2> _rest;  // of its body
};

#pragma once

#include "framework/canvas/canvas_manager.hpp"
#include "framework/states/mono_state_machine.hpp"

class Image;

// A mascot that stands on one of the screen's layers for a moment. Who has made it destroys it.
class SharedMascot : public MonoStateMachine {
    REGISTERED_CLASS
public:
    enum class Mood { Calm, Cheer };
    enum class Facing { AsDrawn, Flipped };
    // `mascot` is anything that an image can be filled with. None when the template is missing.
    static SharedMascot* Make(const Value& mascot, Mood cheer, Facing flip, CanvasManager::Layer layer);
    SharedMascot* make(const Value& mascot, Mood cheer, Facing flip, CanvasManager::Layer layer);

    // The character below that object, if there is one, rejoices once and goes on as before.
    static void Cheer(const Object& holder);

private:
    Ref<Image> _image;
};

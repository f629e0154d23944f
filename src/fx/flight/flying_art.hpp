#pragma once

#include "engine/draw/sprite.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "framework/canvas/screen_position.hpp"

// What flies: copies of an object, or a picture by whatever a table names.
class FlyingArt {
public:
    FlyingArt(Object* original) : _original(original) {}
    FlyingArt(SpritePtr sprite) : _content(Value::box(std::move(sprite))) {}
    FlyingArt(const Value& content) : _content(content) {}
    FlyingArt(const Text& content) : _content(content) {}
    FlyingArt(const char* content) : _content(content) {}

    // One more copy; without a parent it stands in the layer TopMost. Pictures keep their form, and nothing takes taps.
    Object& make(Object* parent = nullptr) const;

private:
    Ref<Object> _original;
    Value _content;
};

// What flies, as its flight holds it. It goes when it has landed, and when nobody holds it any more: a flight that is
// cut off, with the dialog or the screen that owns it, leaves nothing in the air.
class Airborne {
public:
    Airborne(Object& object) : _hold(std::make_shared<Hold>(&object)) {}
    Object* get() const { return _hold->object.get(); }
    Object* handOver() const { return std::exchange(_hold->object, nullptr).get(); }  // from now on it is the caller's
    void land() const {
        if (Object* object = handOver()) object->destroy();
    }

private:
    struct Hold {
        explicit Hold(Object* flying) : object(flying) {}
        Hold(const Hold&) = delete;
        ~Hold() {
            if (object) object->destroy();
        }
        Ref<Object> object;
    };
    std::shared_ptr<Hold> _hold;
};

namespace ABAnimation {
// One such picture in that layer, for screens that let it fly their own way.
Object& SpriteMaker(const FlyingArt& art, CanvasManager::Layer layer);

// Puts the art where the reward is shown, in the same size, and hides it; the sequence begins by showing it.
Sequence SetUpArt(Object& art, const ScreenPosition& from);
}  // namespace ABAnimation

#pragma once

#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/core/promise.hpp"
#include "framework/pools/mono_poolable.hpp"

// Hops up from the object "popcornSpot", wherever that stands, and fades.
class PopcornAnimation : public Component {
    REGISTERED_CLASS
public:
    Action callback;  // once for each run, also when there is no such spot or this goes
    void run();
    void done();

private:
    void pop();

    Ref<Image> _sprite;
    Text _popcornPopSfx;

    Sequence seq;
    Promise _done;
};

// Stars that fly apart.
class SharedStarParticle : public MonoPoolable {
    REGISTERED_CLASS
public:
    static SharedStarParticle* Make(Object* parent = nullptr);
    void make();

private:
    Ref<Image> _image;
};

// A star that stands for a chance and is knocked off when the chance has gone.
class SharedChanceStar : public Component {
    REGISTERED_CLASS
public:
    static SharedChanceStar* Make();
    SharedChanceStar* make() { return this; }
    void off();

private:
    Ref<Object> _on, _off;
};

// Carries a picture from a place to its counter and fades there.
class SharedQuickCollect : public Component {
    REGISTERED_CLASS
public:
    static SharedQuickCollect* Make(Vec2 worldPosition, float duration, float scale, const Text& displayImage,
                                    Object* target, Action callback = {});

private:
    void play();

    Ref<Image> _displayImage;
    Ref<CanvasGroup> _canvasGroup;

    float _duration = 1, _scale = 1;
    Promise _callback;
    Ref<Object> _dest;
};

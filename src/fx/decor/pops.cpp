/*
 * Plays short decorative effects, each a Sequence of tweens that ends by tidying up after itself.
 * Popcorn and collected pictures set themselves up, wait a frame before they move, and report
 * their end through a Promise. Flying stars come from a pool and go back to it, so they reset
 * their look before each flight. A collected picture is made anew for each flight and destroyed
 * when it has faded.
 */
#include "fx/decor/pops.hpp"

#include "base/life/world.hpp"
#include "common/audio/sound_player.hpp"
#include "common/templates/templates.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/whim.hpp"
#include "engine/scene/scene.hpp"
#include "framework/canvas/screen_position.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/pools/mono_pooler.hpp"
#include "framework/root/game.hpp"

const ClassInfo PopcornAnimation::info("PopcornAnimation", &Component::info, makes<PopcornAnimation>(),
                                       {field("_sprite", &PopcornAnimation::_sprite),
                                        field("_popcornPopSfx", &PopcornAnimation::_popcornPopSfx)},
                                       {method("run", &PopcornAnimation::run),
                                        method("done", &PopcornAnimation::done)});
const ClassInfo SharedStarParticle::info("SharedStarParticle", &MonoPoolable::info, makes<SharedStarParticle>(),
                                         {field("_image", &SharedStarParticle::_image)},
                                         {method("make", &SharedStarParticle::make)});
const ClassInfo SharedChanceStar::info("SharedChanceStar", &Component::info, makes<SharedChanceStar>(),
                                       {field("_on", &SharedChanceStar::_on), field("_off", &SharedChanceStar::_off)},
                                       {method("off", &SharedChanceStar::off)});
const ClassInfo SharedQuickCollect::info("SharedQuickCollect", &Component::info, makes<SharedQuickCollect>(),
                                         {field("_displayImage", &SharedQuickCollect::_displayImage),
                                          field("_canvasGroup", &SharedQuickCollect::_canvasGroup)});

namespace {
// Kept for each world once found; run searches the scene again only while this reference is empty.
const PerWorld<Ref<Object>> popcornSpot;

float draw(float least, float most) {
    return static_cast<float>(whim().number(least, most));
}
}  // namespace

// Popcorn

void PopcornAnimation::run() {
    // Ends a run that is still going: its sequence stops and its Promise is called before a new
    // one takes the field.
    done();
    _done = Promise(callback);
    if (!*popcornSpot) *popcornSpot = Scene::current().find("popcornSpot");
    // Without a spot nothing moves, but done still reports the end to the caller.
    if (!*popcornSpot) return done();
    object().setParent(popcornSpot->get());
    nextFrame([this] { pop(); });
}

void PopcornAnimation::pop() {
    // A frame has passed since run, so the spot is tested again.
    if (!*popcornSpot || !_sprite) return done();
    Object& corn = object();
    corn.setWorldPosition((*popcornSpot)->worldPosition() + Vec2{draw(-100, 100), 0});
    double delay = whim().number(0, 1);
    seq = Sequence(this);
    seq.call([this] {
        _sprite->setColour(Colour::white);
        if (!_popcornPopSfx.empty())
            SoundPlayer::PlaySound(_popcornPopSfx, {.volume = 0.3f, .pitch = draw(0.8f, 1.2f)});
    });
    // All four motions end together, one second after the delay: the fade waits 0.75 and takes
    // 0.25. The sideways way adds up to 100 to a start up to 100 off the spot, so a piece can end
    // 200 away from it.
    seq.append(tween::moveWorldYTo(corn, draw(100, 220), 1).relative().ease(Ease::OutBack))
        .join(tween::turnTo(corn, draw(-50, 50), 1).ease(Ease::InSine))
        .join(tween::moveWorldXTo(corn, std::floor(draw(-100, 100)), 1).relative().ease(Ease::Linear))
        .join(tween::fadeTo(_sprite, 0, 0.25).delay(0.75))
        .delay(delay)
        .onComplete([this] { done(); });
}

void PopcornAnimation::done() {
    seq.kill();
    // The field is emptied before the call, so a callback that starts run again does not meet the
    // old Promise there.
    std::exchange(_done, {})();
}

// Stars

SharedStarParticle* SharedStarParticle::Make(Object* parent) {
    Object* made = MonoPooler::Get("shared/SharedStarParticle");
    auto* star = made ? made->get<SharedStarParticle>() : nullptr;
    if (!star) return nullptr;
    if (parent) made->setParent(parent);
    // Comes after setParent, because make places the star at the origin of its parent.
    star->make();
    return star;
}

void SharedStarParticle::make() {
    double seconds = whim().number(0.3, 0.75);
    // Each axis takes its own share of this distance: 200 with draws of 0.5 and -1 gives a flight
    // of (100, -200).
    float distance = draw(150, 200);
    // A star from the pool is still as its last flight left it: faded, grown and off centre. All
    // three are set back before the new tweens start.
    object().setScale(0);
    object().setLocalPosition({});
    if (_image) _image->setColour(Colour::white);
    Sequence(this)
        .append(tween::fadeTo(_image, 0, seconds))
        .join(tween::scaleTo(object(), draw(0.7f, 1.3f), 0.05))
        .join(tween::moveLocalTo(object(), {distance * draw(-1, 1), distance * draw(-1, 1)}, seconds).relative())
        .onComplete([this] { returnToPool(); });
}

SharedChanceStar* SharedChanceStar::Make() {
    Object* made = Helpers::CreateSceneObject("shared/sharedChanceStar");
    return made ? made->get<SharedChanceStar>() : nullptr;
}

void SharedChanceStar::off() {
    if (!_on) return;
    auto degrees = static_cast<float>(whim().integer(20, 61) * (whim().percent(50) ? 1 : -1));
    // The star turns and drops together; InBack first moves it slightly the other way. It is
    // hidden, not destroyed, and _off stays as it is.
    Sequence(this)
        .append(tween::turnTo(_on, degrees, 0.5))
        .join(tween::moveLocalYTo(_on, -150, 0.5).ease(Ease::InBack))
        .onComplete([this] {
            if (_on) _on->setActive(false);
        });
}

// Collecting

SharedQuickCollect* SharedQuickCollect::Make(Vec2 worldPosition, float duration, float scale, const Text& displayImage,
                                             Object* target, Action callback) {
    Promise done(std::move(callback));
    Object* made = Helpers::CreateSceneObject("shared/SharedQuickCollect");
    auto* flight = made ? made->get<SharedQuickCollect>() : nullptr;
    if (!flight) return nullptr;
    TransformExtensions::SetCanvasLayer(*made, CanvasManager::Layer::TopMost);
    made->setWorldPosition(worldPosition);
    made->setScale(0.5f);
    flight->_dest = target;
    flight->_callback = done;
    flight->_duration = duration;
    flight->_scale = scale;
    if (Image* image = flight->_displayImage.get()) {
        // With no picture named the image is hidden, yet the object still flies and calls back.
        image->object().setActive(!displayImage.empty());
        image->setPicture(displayImage);
    }
    // All that play reads must be set before this frame is over.
    flight->nextFrame([flight] { flight->play(); });
    return flight;
}

void SharedQuickCollect::play() {
    // Read once at the start, so a target that moves later is not followed.
    Vec2 target = ScreenPosition(_dest.get()).position();
    // The two eases bend the path: at half time x has gone about 29% of its way and y about 71%.
    // The fade starts on arrival and takes a second, so a duration of 0.5 brings the callback
    // after 1.5 seconds.
    Sequence(this)
        .append(tween::moveWorldXTo(object(), target.x, _duration).ease(Ease::InSine))
        .join(tween::moveWorldYTo(object(), target.y, _duration).ease(Ease::OutSine))
        .join(tween::scaleTo(object(), _scale, _duration))
        .insert(_duration, tween::fadeTo(_canvasGroup, 0, 1))
        .onComplete([this] {
            // Taken out before the object is destroyed, so the call does not depend on a field of
            // a component that is going.
            Promise callback = std::exchange(_callback, {});
            object().destroy();
            callback();
        });
}

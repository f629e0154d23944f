/*
 * Chooses the clip names and the first clip of a puppet, and leaves the playing, with its states
 * and callbacks, to the base class.
 */
#include "fx/skeleton/skeleton_animation_controller.hpp"

using Controller = SkeletonAnimationController;

const ClassInfo SkeletonAnimationController::info(
    "SkeletonAnimationController", &SkeletonPlayer::info, makes<Controller>(),
    {field("_introAnimation", &Controller::_introAnimation), field("_idleAnimation", &Controller::_idleAnimation),
     field("_exciteAnimationOverride", &Controller::_exciteAnimationOverride)});

class SkeletonAnimationController::StateLooping : public ParentState {};

void SkeletonAnimationController::begin() {
    // The names are settled before _playOnAwake is looked at, so they also hold for a puppet that
    // is started later by a call.
    if (!_exciteAnimationOverride.empty()) exciteAnimationName = _exciteAnimationOverride;
    if (_idleAnimation.empty()) _idleAnimation = "idle";
    if (!_playOnAwake) return;
    hurryOnBingoScreen();
    // The intro plays once and its callback starts the idle loop; whileAlive keeps that callback
    // from reaching a controller that has gone.
    if (_introAnimation.empty())
        playLooping(true);
    else
        playCustom(_introAnimation, false, whileAlive(this, [this] { playLooping(true); }));
}

void SkeletonAnimationController::playLooping(bool looping, Action complete) {
    toPlaying(StateClass::of<StateLooping>(), _idleAnimation, looping, std::move(complete));
}

float SkeletonAnimationController::getCustomAnimationTime(const Text& clip) const {
    return _skeleton ? static_cast<float>(_skeleton->duration(clip)) : 0;
}

/*
 * Moves a mascot in and out at the place given by `position`. The base class turns that value into
 * one of three virtual calls for each direction, and ProgressionMascotEntrence carries them out by
 * popping, shrinking or sliding. Its moves share the one sequence _move, which beginMove finishes
 * and replaces, and they end by raising entranceComplete or exitComplete.
 */
#include "features/progression/mascot/mascot_entrence.hpp"

#include "common/audio/sound_player.hpp"
#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"
#include "engine/puppet/puppet.hpp"
#include "fx/skeleton/animation_sequence_skeleton.hpp"
#include "fx/skeleton/skeleton_animation_controller.hpp"
#include "fx/tween/overlays.hpp"

namespace {
using Corner = MascotEntrence::AnimationPosition;
using Popping = ProgressionMascotEntrence;
const EnumNames<Corner> cornerNames("MascotEntrence.AnimationPosition", {{"screenPosition", Corner::screenPosition},
                                                                         {"bottomLeft", Corner::bottomLeft},
                                                                         {"bottomRight", Corner::bottomRight}});
}  // namespace

const ClassInfo MascotEntrence::info("MascotEntrence", &Component::info, makes<MascotEntrence>(),
                                     {field("position", &MascotEntrence::position),
                                      field("_mascot", &MascotEntrence::_mascot),
                                      field("_mascotController", &MascotEntrence::_mascotController),
                                      field("_mascotSkeletonGraphic", &MascotEntrence::_mascotSkeletonGraphic),
                                      field("_bottomLeftAnchor", &MascotEntrence::_bottomLeftAnchor),
                                      field("_bottomRightAnchor", &MascotEntrence::_bottomRightAnchor),
                                      field("_animateOnStart", &MascotEntrence::_animateOnStart),
                                      field("_onEntrenceAnimation", &MascotEntrence::_onEntrenceAnimation)},
                                     {method("animateEntrence", &MascotEntrence::animateEntrence),
                                      method("animateExit", &MascotEntrence::animateExit)});
const ClassInfo Popping::info(
    "ProgressionMascotEntrence", &MascotEntrence::info, makes<Popping>(),
    {field("_poofController", &Popping::_poofController), field("_popInEase", &Popping::_popInEase),
     field("_popInDurationTime", &Popping::_popInDurationTime),
     field("_bottomLeftResetPosition", &Popping::_bottomLeftResetPosition),
     field("_bottomLeftRotation", &Popping::_bottomLeftRotation),
     field("_bottomLeftTargetScale", &Popping::_bottomLeftTargetScale),
     field("_bottomRightResetPosition", &Popping::_bottomRightResetPosition),
     field("_bottomRightRotation", &Popping::_bottomRightRotation),
     field("_bottomRightTargetScale", &Popping::_bottomRightTargetScale),
     field("_defaultTargetScale", &Popping::_defaultTargetScale),
     field("_bottomRightExitTransform", &Popping::_bottomRightExitTransform),
     field("_bottomLeftExitTransform", &Popping::_bottomLeftExitTransform), field("_exitSpeed", &Popping::_exitSpeed),
     field("_exitPopEffect", &Popping::_exitPopEffect), field("_animateGreet", &Popping::_animateGreet),
     field("_introSound", &Popping::_introSound), field("_outroSound", &Popping::_outroSound)},
    {method("playMascotGreet", &Popping::playMascotGreet), method("playMascotExcite", &Popping::playMascotExcite)});

void MascotEntrence::onCreated() {
    // Remembered before the first entrance, because popIn puts this material back once its white
    // fade is over.
    if (_mascotController && _mascotSkeletonGraphic) _mascotMaterial = _mascotSkeletonGraphic->material();
}

void MascotEntrence::onStarted() {
    // With the flag off the mascot waits until someone calls animateEntrence.
    if (_animateOnStart) animateEntrence();
}

void MascotEntrence::animateEntrence() {
    if (position == Corner::bottomLeft) return animateInBottomLeft();
    if (position == Corner::bottomRight) return animateInBottomRight();
    // Whatever is not one of the two corners takes the default way, here and in animateExit.
    animateInDefault();
}

void MascotEntrence::animateExit() {
    if (position == Corner::bottomLeft) return animateOutBottomLeft();
    if (position == Corner::bottomRight) return animateOutBottomRight();
    animateOutDefault();
}

void MascotEntrence::resetBottomLeft() {
    // The mascot keeps its place in the world while its parent changes; without an anchor it stays
    // under the parent it has.
    if (_bottomLeftAnchor) _mascot->setParent(_bottomLeftAnchor.get(), Placement::KeepWorld);
}

void MascotEntrence::resetBottomRight() {
    if (_bottomRightAnchor) _mascot->setParent(_bottomRightAnchor.get(), Placement::KeepWorld);
}

// Popping in and out

void Popping::resetBottomLeft() {
    // The parent must change first: the position set next is local and counts from the anchor.
    MascotEntrence::resetBottomLeft();
    _mascot->setLocalPosition(_bottomLeftResetPosition);
    _mascot->setRotation(_bottomLeftRotation);
}

void Popping::resetBottomRight() {
    MascotEntrence::resetBottomRight();
    _mascot->setLocalPosition(_bottomRightResetPosition);
    _mascot->setRotation(_bottomRightRotation);
}

void Popping::animateInBottomLeft() {
    // The place is settled before the pop, since popIn changes only scale and whiteness.
    resetBottomLeft();
    popIn(_bottomLeftTargetScale);
}

// A move that is still under way ends first, so that two never pull at the mascot and each is heard of.
Sequence& Popping::beginMove() {
    if (_move.active()) _move.complete();
    // The caller adds its steps to _move itself through this reference, so it must be done with
    // them before the next move replaces the sequence.
    return _move = Sequence(this);
}

// Grows the mascot from nothing to the given scale while its white fades away, both over
// _popInDurationTime. Then the material is put back, entranceComplete is raised and, if wanted,
// the greeting plays.
void Popping::popIn(Vec2 scale) {
    using TweenSequenceExtensions::DOFadeToWhite;
    Sequence& move = beginMove();
    // A fade of no length, completed at once, makes the mascot white before the sequence begins;
    // the joined fade then starts from full white.
    DOFadeToWhite(_mascotSkeletonGraphic.get(), 1, 0).complete();
    _mascot->setScale(0);
    move.call([this] { puff("intro", _introSound); })
        .append(tween::scaleTo(_mascot, scale, _popInDurationTime).ease(AnimationCurveLibrary::GetCurve(_popInEase)))
        .join(DOFadeToWhite(_mascotSkeletonGraphic.get(), 0, _popInDurationTime))
        .call([this] {
            if (_mascotSkeletonGraphic) _mascotSkeletonGraphic->setMaterial(_mascotMaterial);
            entranceComplete();
        });
    // Added after the call above, so listeners of entranceComplete hear of it before the greeting
    // starts.
    if (_animateGreet) move.call([this] { playMascotGreet(); });
}

void Popping::animateOutDefault() {
    // The puff starts together with the shrinking. The pop effect waits until the mascot has
    // reached scale 0, and exitComplete comes last. _exitSpeed is a length of time: a larger value
    // makes a slower exit.
    beginMove()
        .call([this] { puff("outro", _outroSound); })
        .append(TweenSequenceExtensions::DOFadeToWhite(_mascotSkeletonGraphic.get(), 0, _exitSpeed))
        .join(tween::scaleTo(_mascot, 0, _exitSpeed))
        .call([this] {
            if (_exitPopEffect) _exitPopEffect->restart();
            exitComplete();
        });
}

void Popping::slideTo(Object* exit) {
    Sequence& move = beginMove();
    // Under the new parent the mascot first stays where it is seen; the local move to zero then
    // draws it to the exit's origin. Without an exit it slides to the origin of its present
    // parent.
    if (exit) _mascot->setParent(exit, Placement::KeepWorld);
    if (_outroSound) SoundPlayer::PlaySoundClip(_outroSound);
    move.append(tween::moveLocalTo(_mascot, {}, _exitSpeed)).call([this] { exitComplete(); });
}

void Popping::puff(const Text& clip, const SoundClipPtr& sound) {
    // Smoke and sound are each optional, and a missing one does not hold back the other.
    if (_poofController) _poofController->playCustom(clip, false);
    if (sound) SoundPlayer::PlaySoundClip(sound);
}

void Popping::playOnce(const Text& clip) {
    // The clip runs once and gives way to the loop that was playing, so callers need not restart
    // it. Without a controller nothing happens.
    if (_mascotController)
        _mascotController->play(clip, AnimationSequenceSkeleton::PlayType::PlayOnceAndReturnToCurrentLoop);
}

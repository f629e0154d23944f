/*
 * Starts a character on its first clip through the base class, and can have nearby buttons move
 * the puppet when they are pressed.
 */
#include "fx/skeleton/skeleton_character_animation.hpp"

#include "engine/ui/selectable.hpp"

using Figure = SkeletonCharacterAnimation;

const ClassInfo SkeletonCharacterAnimation::info(
    "SkeletonCharacterAnimation", &SkeletonPlayer::info, makes<Figure>(),
    {field("_idleLoop", &Figure::_idleLoop), field("_startAnimation", &Figure::_startAnimation),
     field("_overrideSiblingButtonGraphic", &Figure::_overrideSiblingButtonGraphic)});

class SkeletonCharacterAnimation::StateIdle : public ParentState {};

void SkeletonCharacterAnimation::begin() {
    hurryOnBingoScreen();
    if (!_playOnAwake) return;
    // No action is passed, so _idleLoop alone decides about repeating, and a start clip that does
    // not loop is not followed by idle.
    if (_startAnimation.empty())
        playIdle(_idleLoop);
    else
        playCustom(_startAnimation, _idleLoop);
}

void SkeletonCharacterAnimation::playIdle(bool looping, Action complete) {
    toPlaying(StateClass::of<StateIdle>(), "idle", looping, std::move(complete));
}

void SkeletonCharacterAnimation::onStarted() {
    // The search covers everything below the grandparent; with either level absent it is null and
    // the buttons stay as they are.
    Object* around = object().parent() ? object().parent()->parent() : nullptr;
    if (!_overrideSiblingButtonGraphic || !around || !_skeleton) return;
    for (Selectable* button : around->getAllBelow<Selectable>())
        if (button->object().name() != around->name()) button->setMoving(&_skeleton->object());
}

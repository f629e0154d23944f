/*
 * Turns authored start flags into clips played through the inherited state machine, and lets
 * excitement and cheering end in idling. The default state is entered on creation, before
 * onStarted chooses what to play. An authored animator takes precedence there: its flag is raised
 * and the start flags are not read.
 */
#include "fx/skeleton/shared_animated_character.hpp"

using Character = sharedAnimatedCharacter;

const ClassInfo sharedAnimatedCharacter::info(
    "sharedAnimatedCharacter", &MonoAnimStateMachine::info, makes<Character>(),
    {field("_anim", &Character::_anim), field("_customAnim", &Character::_customAnim),
     field("_playExciteOnStart", &Character::_playExciteOnStart),
     field("_playCheerOnStart", &Character::_playCheerOnStart),
     field("_playIdleOnStart", &Character::_playIdleOnStart)},
    {method("setExcited", &Character::setExcited), method("setCheer", &Character::setCheer),
     method("setidle", &Character::setidle), method("flipCharacter", &Character::flipCharacter)});

class sharedAnimatedCharacter::StateDefault : public StateOf<sharedAnimatedCharacter> {};

void sharedAnimatedCharacter::onCreated() {
    MonoAnimStateMachine::onCreated();
    toState<StateDefault>();
}

void sharedAnimatedCharacter::onStarted() {
    if (_anim) return _anim->setFlag(_customAnim, true);
    if (_playExciteOnStart) setExcited();
    if (_playCheerOnStart) setCheer();
    if (_playIdleOnStart) setidle();
}

void sharedAnimatedCharacter::setExcited() {
    // The callback is what leads back to idle; setidle itself passes none, so the chain ends
    // there.
    runStateAnim("excite", [this] { setidle(); });
}
void sharedAnimatedCharacter::setCheer() {
    runStateAnim("cheer", [this] { setidle(); });
}
void sharedAnimatedCharacter::setidle() {
    runStateAnim("idle");
}

void sharedAnimatedCharacter::flipCharacter() {
    // Negates x alone, so a second call undoes the first: 2 becomes -2, then 2 again.
    object().setScale({-object().scale().x, object().scale().y});
}

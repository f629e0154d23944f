/*
 * Gives a toggle its sounds and a change event, and lets a group keep one of its buttons on. A
 * change made through setToggleState reaches the group's changed, which makes that button the
 * current one, brings the others into line and raises onToggleChanged.
 */
#include "framework/buttons/toggle_state_button.hpp"

#include "common/audio/sound_player.hpp"

const ClassInfo ToggleStateButton::info("ToggleStateButton", &Toggle::info, makes<ToggleStateButton>(),
                                        {field("_toggleOnSfx", &ToggleStateButton::_toggleOnSfx),
                                         field("_toggleOffSfx", &ToggleStateButton::_toggleOffSfx)},
                                        {method("toggle", &ToggleStateButton::toggle),
                                         method("toggleStateOn", &ToggleStateButton::toggleStateOn),
                                         method("toggleStateOff", &ToggleStateButton::toggleStateOff),
                                         method("toggleStateSilent", &ToggleStateButton::toggleStateSilent),
                                         method("setInteractiveState", &ToggleStateButton::setInteractiveState)});
const ClassInfo ToggleStateGroup::info(
    "ToggleStateGroup", &Component::info, makes<ToggleStateGroup>(),
    {field("_defaultToggle", &ToggleStateGroup::_defaultToggle)},
    {method("setToggle", static_cast<void (ToggleStateGroup::*)(const Text&)>(&ToggleStateGroup::setToggle))});

void ToggleStateButton::setToggleState(bool on) {
    // Listeners to setOn may destroy the button. The event is raised even if the state was the
    // same before.
    Ref<ToggleStateButton> self(this);
    setOn(on);
    if (self) onToggleStateChanged(on, *this);
}

void ToggleStateButton::toggle() {
    // Chosen before the flip: a button that is on plays the sound for going off.
    const Text& sound = on() ? _toggleOffSfx : _toggleOnSfx;
    if (!sound.empty()) SoundPlayer::PlaySound(sound);
    setToggleState(!on());
}

void ToggleStateGroup::onStarted() {
    // A choice made before the start wins over the default. Listening begins only afterwards, so
    // setting the default does not come back through changed.
    if (!_wasSet) setToggle(_defaultToggle.get());
    for (ToggleStateButton* button : buttons()) button->onToggleStateChanged.add(this, &ToggleStateGroup::changed);
}

void ToggleStateGroup::setToggle(ToggleStateButton* target) {
    _wasSet = true;
    _current = target;
    // Without a target every button goes off, and no event follows.
    for (ToggleStateButton* button : buttons()) button->toggleStateSilent(button == target);
    if (target) onToggleChanged(*target);
}

void ToggleStateGroup::setToggle(const Text& name) {
    Object* child = object().child(name);
    // An unknown name, or a child that is no such button, also turns them all off.
    setToggle(child ? child->get<ToggleStateButton>() : nullptr);
}

void ToggleStateGroup::changed(bool, ToggleStateButton& button) {
    // With A on, a tap on B makes B current and turns A off. A tap on A has just turned it off, so
    // it is put back on without raising onToggleChanged.
    if (_current == &button)
        button.toggleStateSilent(true);  // one of them stays on
    else
        setToggle(&button);
}

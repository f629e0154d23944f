#include "engine/ui/selectable.hpp"

#include "engine/draw/canvas_group.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/sequence.hpp"

const ClassInfo Selectable::info("Selectable", &PointerHandler::info, nullptr,
                                 {field("_interactable", &Selectable::_interactable),
                                  field("_givesWay", &Selectable::_givesWay), field("_moving", &Selectable::_moving)},
                                 {method("setInteractable", &Selectable::setInteractable)});

void Selectable::setInteractable(bool interactable) {
    if (_interactable == interactable) return;
    _interactable = interactable;
    if (running()) refresh(false);
}

void Selectable::setSelected(bool selected) {
    if (_selected == selected) return;
    _selected = selected;
    if (running()) refresh(false);
}

void Selectable::setPressed(bool pressed) {
    _pressed = pressed;
    refresh(false);
}

void Selectable::onDisabled() {
    _pressed = false;
    refresh(true);
}

bool Selectable::answers() const {
    if (!_interactable) return false;
    for (const Object* at = &object(); at; at = at->parent()) {
        if (!(at->roles() & Groups)) continue;
        auto* group = at->get<CanvasGroup>();
        if (!group) continue;
        if (!group->interactable()) return false;
        if (group->alone()) break;
    }
    return true;
}

void Selectable::refresh(bool instantly) {
    State state = !_interactable ? State::Disabled
                  : _pressed     ? State::Pressed
                  : _selected    ? State::Selected
                                 : State::Normal;
    if (state == _state && !instantly) return;
    show(state, instantly);
    _state = state;
}

void Selectable::show(State state, bool instantly) {
    bool off = state == State::Disabled;
    if (off || _state == State::Disabled) {
        auto* group = object().get<CanvasGroup>();
        if (!group && off) group = &object().add<CanvasGroup>();
        if (group) group->setGrey(off ? 0.8f : 0);
    }
    if (!_givesWay || (state != State::Pressed && _state != State::Pressed)) return;
    Object& moving = this->moving();
    if (state == State::Pressed && !_motion.active()) _rest = moving.scale();
    _motion.kill();
    Give give = this->give();
    if (instantly)
        moving.setScale(_rest);
    else if (state == State::Pressed)
        _motion = tween::scaleTo(moving, _rest * give.scale, 0.07);
    else
        _motion = Sequence(&moving)
                      .append(tween::scaleTo(moving, _rest * (1 + (1 - give.scale) * 0.67f), give.seconds * 0.45))
                      .append(tween::scaleTo(moving, _rest, give.seconds * 0.55));
}

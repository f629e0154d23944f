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

void Selectable::setResting(bool resting) {
    if (_resting == resting) return;
    constexpr double aMoment = 0.5;
    _resting = resting;
    _restDue.stop();
    if (resting)
        _restDue = afterSeconds(aMoment, [this] {
            _looksResting = true;
            if (running()) refresh(false);
        });
    if (running()) refresh(false);
    if (!resting) _looksResting = false;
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
    if (!interactable()) return false;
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
    State state = !_interactable || (_resting && _looksResting) ? State::Disabled
                  : _pressed                                    ? State::Pressed
                  : _selected                                   ? State::Selected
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
        if (group) turnGrey(*group, off ? 0.8f : 0, !instantly && _looksResting ? 0.3 : 0);
    }
    if (!_givesWay || (state != State::Pressed && _state != State::Pressed)) return;
    _motion.kill();
    if (instantly) return giveWay(1);
    Give give = this->give();
    auto to = [this](float share, double seconds) {
        return tween::to(this, [this] { return _given; }, [this](float now) { giveWay(now); }, share, seconds);
    };
    if (state == State::Pressed)
        _motion = to(give.scale, 0.07);
    else
        _motion = Sequence(this)
                      .append(to(1 + (1 - give.scale) * 0.67f, give.seconds * 0.45))
                      .append(to(1, give.seconds * 0.55));
}

// Most answers come while a resting button has hardly begun to lose its colour.
void Selectable::turnGrey(CanvasGroup& group, float grey, double seconds) {
    _greying.kill();
    if (seconds == 0) return group.setGrey(grey);
    _greying =
        tween::to(
            &group, [&group] { return group.grey(); }, [&group](float now) { group.setGrey(now); }, grey, seconds)
            .ease(Ease::InQuad);
}

// Whatever else scales it meanwhile, as when it is still springing up, goes on. A new parent only rounds its scale.
void Selectable::giveWay(float share) {
    constexpr float rounding = 0.0001f;
    Object& moving = this->moving();
    if (distance(moving.scale(), _shown) > rounding) _rest = moving.scale();
    _given = share;
    moving.setScale(_shown = _rest * share);
}

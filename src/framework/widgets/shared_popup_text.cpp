/*
 * Lets a message rise and fade out, then hides it and puts it back, ready for the next. Both ways
 * in call begin(), set the words and end in rise(), and that order matters: begin() finishes an
 * earlier run, then rise() notes the resting place and fits the plate to words that are already
 * set. The plate may be missing; if there is one, it makes the same journey as the words.
 */
#include "framework/widgets/shared_popup_text.hpp"

#include "common/localization/text_label.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"

const ClassInfo SharedPopupText::info("SharedPopupText", &Component::info, makes<SharedPopupText>(),
                                      {field("_message", &SharedPopupText::_message),
                                       field("_plate", &SharedPopupText::_plate),
                                       field("_textDistance", &SharedPopupText::_textDistance),
                                       field("_textDuration", &SharedPopupText::_textDuration),
                                       field("_textStartFadeOutTime", &SharedPopupText::_textStartFadeOutTime),
                                       field("_canResetTextWhenClicked", &SharedPopupText::_canResetTextWhenClicked)},
                                      {method("animateScrollUpAndFade", &SharedPopupText::pop)});

// Once begin() has returned true, neither this nor _message is null, so the code after it checks
// neither.
Label* SharedPopupText::label() const {
    return _message ? _message->object().getBelow<Label>() : nullptr;
}

void SharedPopupText::onStarted() {
    // A text popped before the start is already on its way and must stay visible.
    if (Label* label = this->label(); label && !_animationSequence.active()) label->setEnabled(false);
    if (_plate && !_animationSequence.active()) _plate->setEnabled(false);
}

void SharedPopupText::animateScrollUpAndFade(const List& parameters) {
    if (!begin()) return;
    if (parameters.empty())
        _message->updateText();
    else
        _message->textDisplay().apply(parameters);
    rise();
}

void SharedPopupText::animateScrollUpAndFadeCustom(const StringLocalized& text, const List& parameters) {
    if (!begin()) return;
    // A copy, so that the parameters don't change the caller's text.
    StringLocalized shown = text;
    if (!parameters.empty()) shown.apply(parameters);
    TextLabelExtensions::SetTextProperties(*label(), shown.value());
    rise();
}

// False while an earlier text must be left alone.
bool SharedPopupText::begin() {
    if (!label()) return false;
    if (_animationSequence.active() && !_canResetTextWhenClicked) return false;
    // Comes before rise() reads the position, or a text caught halfway would take that height for
    // its resting place and end higher with each interruption.
    _animationSequence.complete();
    return true;
}

void SharedPopupText::rise() {
    Ref<Label> text(label());
    Ref<Object> moving(&_message->object());
    _startLPosition = moving->anchoredPosition();
    text->setEnabled(true);
    text->setAlpha(1);
    fitPlate();
    double end = _textStartFadeOutTime + 1;  // it fades for a second
    // The speed is distance over duration, kept up until the fade is over: 100 in 2 seconds, with
    // the fade starting at 1.5, gives 100 * 2.5 / 2 = 125.
    float way = _textDuration > 0 ? _textDistance * static_cast<float>(end) / _textDuration : 0;
    _animationSequence = Sequence(this)
                             .realTime()  // whatever hurries, words take their time
                             .append(tween::moveBy(moving, {0, way}, end).ease(Ease::Linear))
                             .insert(_textStartFadeOutTime, tween::fadeTo(*text, 0, 1).ease(Ease::InCubic))
                             .onComplete([text, moving, plate = _plate, start = _startLPosition, home = _plateStart] {
                                 if (text) text->setEnabled(false);
                                 if (moving) moving->setAnchoredPosition(start);
                                 if (!plate) return;
                                 plate->setEnabled(false);
                                 plate->object().setAnchoredPosition(home);
                             });
    // Inserted at 0 with the same way and end, so the plate keeps up with the words and the
    // sequence grows no longer.
    if (!_plate) return;
    _animationSequence.insert(0, tween::moveBy(_plate->object(), {0, way}, end).ease(Ease::Linear))
        .insert(_textStartFadeOutTime, tween::fadeTo(*_plate, 0, 1).ease(Ease::InCubic));
}

void SharedPopupText::fitPlate() {
    if (!_plate) return;
    constexpr Vec2 margin{56, 24};
    _plate->object().setSize(label()->layout().bounds().size() + margin);
    _plate->setEnabled(true);
    _plate->setAlpha(1);
    // Must be noted before rise() builds its closing step, which captures the value.
    _plateStart = _plate->object().anchoredPosition();
}

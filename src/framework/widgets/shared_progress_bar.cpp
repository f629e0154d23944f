#include "framework/widgets/shared_progress_bar.hpp"

#include "common/localization/text_label.hpp"
#include "common/settings/logging.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/scene/object.hpp"

const EnumNames<SharedProgressBar::BarAlignment> barAlignmentNames(
    "SharedProgressBar.BarAlignment", {{"Vertical", SharedProgressBar::BarAlignment::Vertical},
                                       {"Horizontal", SharedProgressBar::BarAlignment::Horizontal}});
const ClassInfo SharedProgressBar::info(
    "SharedProgressBar", &Component::info, makes<SharedProgressBar>(),
    {field("_barAlignment", &SharedProgressBar::_barAlignment),
     field("_barInsetAmount", &SharedProgressBar::_barInsetAmount), field("_bar", &SharedProgressBar::_bar),
     field("_text", &SharedProgressBar::_text), field("_fillAmount", &SharedProgressBar::_fillAmount)},
    {method("setFillAmount", &SharedProgressBar::setFillAmount),
     method("tweenFillAmount", &SharedProgressBar::fillSoftly), method("setText", &SharedProgressBar::setText)});

void SharedProgressBar::setFillAmount(float amount) {
    _fillAmount = std::clamp(amount, 0.f, 1.f);
    show();
}

// The bar hangs between anchors in its track and so follows its size. It is never shorter than its two ends.
void SharedProgressBar::show() {
    Object* track = _bar ? _bar->object().parent() : nullptr;
    if (!track) return;
    Object& bar = _bar->object();
    bar.setActive(_fillAmount > 0);
    bool across = _barAlignment == BarAlignment::Horizontal;
    Sprite::Borders slice = _bar->sprite() ? _bar->sprite()->slice : Sprite::Borders();
    float ends = (across ? slice.left + slice.right : slice.top + slice.bottom) * _bar->sliceScale();
    float room = (across ? track->width() : track->height()) - 2 * _barInsetAmount;
    float share = room > ends ? std::max(_fillAmount, ends / room) : 1;
    float end = _barInsetAmount * (1 - 2 * share);  // both insets lie outside what is shared
    bar.setAnchors({0, 0}, across ? Vec2{share, 1} : Vec2{1, share});
    bar.setOffsetMin({_barInsetAmount, _barInsetAmount});
    bar.setOffsetMax(across ? Vec2{end, -_barInsetAmount} : Vec2{-_barInsetAmount, end});
}

Tween SharedProgressBar::tweenFillAmount(float endValue, double duration) {
    Tweens::current().kill(this);
    return tween::to(
        this, [this] { return _fillAmount; }, [this](float amount) { setFillAmount(amount); }, endValue, duration);
}

void SharedProgressBar::setText(const Value& text) {
    if (!_text)
        return Helpers::LogError("Calling set text on progress bar " + object().name().string() +
                                 " that does not have a text object seralized on it.");
    _text->object().setActive(!text.none() && !text.text("-").empty());
    TextLabelExtensions::SetTextProperties(*_text, text);
}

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

// Never shorter than its two ends.
void SharedProgressBar::show() {
    Object* track = _bar ? _bar->object().parent() : nullptr;
    if (!track) return;
    Object& bar = _bar->object();
    bar.setActive(_fillAmount > 0);
    Vec2 size = track->size() - Vec2{2 * _barInsetAmount, 2 * _barInsetAmount};
    Sprite::Borders ends = _bar->sprite() ? _bar->sprite()->slice : Sprite::Borders();
    if (_barAlignment == BarAlignment::Horizontal)
        size.x = std::max((ends.left + ends.right) * _bar->sliceScale(), size.x * _fillAmount);
    else
        size.y = std::max((ends.top + ends.bottom) * _bar->sliceScale(), size.y * _fillAmount);
    bar.setAnchor({0, 0});
    bar.setPivot({0, 0});
    bar.setAnchoredPosition({_barInsetAmount, _barInsetAmount});
    bar.setSize(size);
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

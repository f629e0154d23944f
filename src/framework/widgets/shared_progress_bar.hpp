#pragma once

#include "engine/draw/image.hpp"
#include "engine/motion/tween.hpp"
#include "engine/text/label.hpp"

// A bar that grows in its track. The track is the bar's parent.
class SharedProgressBar : public Component {
    REGISTERED_CLASS
public:
    enum class BarAlignment { Vertical, Horizontal };

    float fillAmount() const { return _fillAmount; }
    void setFillAmount(float amount);  // 0 to 1; at 0 there is no bar
    Tween tweenFillAmount(float endValue, double duration);
    void setText(const Value& text);  // an empty one hides the label

private:
    void onCreated() override { show(); }
    void show();
    void fillSoftly(float amount) { tweenFillAmount(amount, 0.45); }

    BarAlignment _barAlignment = BarAlignment::Horizontal;
    float _barInsetAmount = 8;  // between the bar and its track
    Ref<Image> _bar;
    Ref<Label> _text;
    float _fillAmount = 0;
};

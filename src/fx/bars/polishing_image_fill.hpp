#pragma once

#include "engine/draw/image.hpp"
#include "engine/sound/clip.hpp"

// Fills a picture softly to whatever amount it is given.
class PolishingImageFill : public Component {
    REGISTERED_CLASS
public:
    enum class AnimMode : uint8_t { Tween, TweenSkipFirst };  // the first value comes at once

    void setValue(float amount, Action callback = {});
    void resetFill(Action callback = {});  // empty, at once
    float getFillAmount() const { return _image ? _image->fillAmount() : 0; }

private:
    // Authored.
    float _duration = 0.5f;
    AnimMode _animMode = AnimMode::Tween;
    Ref<Image> _image;
    Text _progressGainSound;

    bool _started = false;
};

#include "fx/bars/polishing_image_fill.hpp"

#include "common/audio/sound_player.hpp"
#include "engine/motion/tween.hpp"

namespace {
using Mode = PolishingImageFill::AnimMode;
const EnumNames<Mode> modeNames("PolishingImageFill.AnimMode",
                                {{"Tween", Mode::Tween}, {"TweenSkipFirst", Mode::TweenSkipFirst}});
}  // namespace

const ClassInfo PolishingImageFill::info("PolishingImageFill", &Component::info, makes<PolishingImageFill>(),
                                         {field("_duration", &PolishingImageFill::_duration),
                                          field("_animMode", &PolishingImageFill::_animMode),
                                          field("_image", &PolishingImageFill::_image),
                                          field("_progressGainSound", &PolishingImageFill::_progressGainSound)});

void PolishingImageFill::setValue(float amount, Action callback) {
    bool first = !std::exchange(_started, true);
    if (first && _animMode == AnimMode::TweenSkipFirst) {
        if (_image) _image->setFillAmount(amount);
        if (callback) callback();
        return;
    }
    auto now = [image = _image] { return image ? image->fillAmount() : 0; };
    auto fill = [image = _image](float share) {
        if (image) image->setFillAmount(share);
    };
    if (amount > now() && !_progressGainSound.empty()) SoundPlayer::PlaySound(_progressGainSound);
    tween::start(tween::make(now, fill, amount, _duration)).onComplete(std::move(callback));
}

void PolishingImageFill::resetFill(Action callback) {
    if (_image) _image->setFillAmount(0);
    if (callback) callback();
}

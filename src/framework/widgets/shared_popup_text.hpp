#pragma once

#include "common/localization/mono_text_localized.hpp"
#include "engine/motion/sequence.hpp"

class Image;

// A short text that stands in a screen's template and shows only when asked: it rises and fades away. "Opens at level
// 12" above a locked button.
class SharedPopupText : public Component {
    REGISTERED_CLASS
public:
    // Its own text, with values for the placeholders, or another one.
    void animateScrollUpAndFade(const List& parameters = {});
    void animateScrollUpAndFadeCustom(const StringLocalized& text, const List& parameters = {});

private:
    void onStarted() override;
    void pop() { animateScrollUpAndFade(); }
    bool begin();
    void rise();
    void fitPlate();
    Label* label() const;

    Ref<MonoTextLocalized> _message;
    Ref<Image> _plate;  // behind the text, as large as that; there may be none
    float _textDistance = 100;
    float _textDuration = 3;  // of the whole way; the text has faded out before its end
    float _textStartFadeOutTime = 1;
    bool _canResetTextWhenClicked = false;  // begins anew when it is asked while it shows

    Sequence _animationSequence;
    Vec2 _startLPosition, _plateStart;
};

#pragma once

#include "common/audio/clip_field.hpp"
#include "framework/states/mono_anim_state_machine.hpp"

class Image;
class PolishingTextTween;

// A banner over a card that is full, with its points; it is grander for the second, third and fourth such card of a
// round. It plays as soon as it is made, and goes by itself.
class SharedAnimatedBlackoutBingo : public MonoAnimStateMachine {
    REGISTERED_CLASS
public:
    static SharedAnimatedBlackoutBingo* Make(int32_t blackoutNum, Object* parent, int32_t bingoPoints,
                                             const Text& path);

protected:
    virtual void setPointsText(PolishingTextTween& label, int32_t bingoPoints);
    virtual void afterBingoAnimation() { object().destroy(); }

    size_t _blackoutCountIndex = 0;  // of the state that plays, and of its label

private:
    class ParentState;
    class StateDefault;
    class StateBingo2;
    class StateBingo3;
    class StateBingo4;
    void make(int32_t blackoutNum, Object* parent, int32_t bingoPoints);

    // Authored.
    std::vector<Ref<PolishingTextTween>> _pointsCount;
    SoundClipPtr _bingoSound;
};

// The same in a story: it shows the ink of a full card, which then flies to the inkwell.
class SharedAnimatedBlackoutBingoProgression : public SharedAnimatedBlackoutBingo {
    REGISTERED_CLASS
private:
    void setPointsText(PolishingTextTween& label, int32_t bingoPoints) override;
    void afterBingoAnimation() override;
    Colour boostColour() const;
    Image* inkImage() const;

    // Authored.
    Text _magicInkCollectedText;  // its key
    std::vector<Ref<Image>> _inkImages;
    std::vector<Colour> _boostColors;

    int32_t _inkAmount = 0;
};

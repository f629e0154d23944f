#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class SharedStreakBlastDisplay;

// Shows the streak's lamps and the time that is left. A tap on a lamp tells what it brings.
class ModalStreakBlast : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalStreakBlast> initialize, const Text& key);
    void openStreakInfo(int32_t index);

private:
    void make() override;

    // Authored.
    Ref<SharedStreakBlastDisplay> _streakBlastDisplay;
    std::vector<Ref<Object>> _streakRewardInfoText;
    float _textInterval = 2, _textDuration = 0.5f;
    SoundClipPtr _infoSoundEffect;

    Sequence _quipSequence;
    size_t _currentOpenIndex = 0;
};

#include "features/minigames/streak/modal_streak_blast.hpp"

#include "common/audio/sound_player.hpp"
#include "features/minigames/streak/shared_streak_blast_display.hpp"
#include "features/progression/mascot/speech_bubble.hpp"

const ClassInfo ModalStreakBlast::info("ModalStreakBlast", &MonoModalAnimated::info, makes<ModalStreakBlast>(),
                                       {field("_streakBlastDisplay", &ModalStreakBlast::_streakBlastDisplay),
                                        field("_streakRewardInfoText", &ModalStreakBlast::_streakRewardInfoText),
                                        field("_textInterval", &ModalStreakBlast::_textInterval),
                                        field("_textDuration", &ModalStreakBlast::_textDuration),
                                        field("_infoSoundEffect", &ModalStreakBlast::_infoSoundEffect)},
                                       {method("openStreakInfo", &ModalStreakBlast::openStreakInfo)});

void ModalStreakBlast::Make(Step<ModalStreakBlast> initialize, const Text& key) {
    MonoModal::Make<ModalStreakBlast>(std::move(initialize), key);
}

void ModalStreakBlast::make() {
    MonoModalAnimated::make();
    _streakBlastDisplay->initStreakBlastDisplay();
    for (const Ref<Object>& bubble : _streakRewardInfoText) bubble->setScale(0);
}

void ModalStreakBlast::openStreakInfo(int32_t index) {
    if (static_cast<size_t>(index) >= _streakRewardInfoText.size()) return;
    _quipSequence.kill();
    _streakRewardInfoText[_currentOpenIndex]->setScale(0);

    _currentOpenIndex = static_cast<size_t>(index);
    SoundPlayer::PlaySoundClip(_infoSoundEffect);
    _quipSequence = SpeechBubble::show(*_streakRewardInfoText[_currentOpenIndex], _textInterval, _textDuration);
}

#pragma once

#include "common/localization/text_localized.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/scene/component.hpp"

class AnimationSequenceSkeleton;

// Picks a mascot's next line, each once before any comes again, and lets his body play along. Showing the line is up to
// the screen.
class QuipController : public Component {
    REGISTERED_CLASS
public:
    struct QuipAnimation {
        Text localizationKey;
        Text animationKey;           // "Excite", "Thoughtful" and the like
        float durationOverride = 3;  // seconds until he idles again; 0 for never
    };

    std::optional<StringLocalized> getQuip(bool playQuipAnim);  // none when he has no lines
    void playQuipAnimation(const StringLocalized& quip) { playQuipAnimation(quip.localizationsKey()); }
    void playQuipAnimation(const Text& key);

    const std::vector<TextLocalized>& quips() const { return _quips; }
    int32_t frequency() const { return _frequency; }  // he speaks at every so many visits
    static bool checkFrequency(int32_t entersCountDown) { return entersCountDown < 1; }

private:
    // Authored.
    std::vector<TextLocalized> _quips;
    std::vector<QuipAnimation> _characterQuipAnimations;
    Ref<AnimationSequenceSkeleton> _skeletonAnimation;
    int32_t _frequency = 3;

    Sequence _returnToIdle;
};

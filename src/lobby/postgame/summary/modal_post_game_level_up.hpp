#pragma once

#include "common/audio/clip_field.hpp"
#include "common/localization/text_localized.hpp"
#include "engine/motion/sequence.hpp"
#include "lobby/postgame/queue/modal_post_game_step.hpp"

class Image;
class MLDisplay;
class PolishingTextTween;
class ServerRequest;
class SharedInventoryToast1;
struct LevelProgress;

// A quieter way to show a round's XP than the summary's, without a tap: the bar fills, and for each new level one star
// makes way for the next, with that level's rewards and what the daily gift gains. It needs the round's reply.
class ModalPostGameLevelUp : public ModalPostGameStep {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalPostGameLevelUp> initialization, const Text& key);

    void make() override;
    bool checkLevelUp() const;
    void afterLevelUp(const ServerRequest& req);

private:
    void showBar(const LevelProgress& level, int32_t xp);
    Sequence fillBar(const LevelProgress& level, int32_t previous, int32_t current);
    Sequence changeStars(int32_t newLevel);
    Sequence showRewards(const LevelProgress& left, const LevelProgress& reached);

    // Authored.
    TextLocalized _textDailyGift, _textTitleXP, _textTitleLevelUp;
    Ref<CanvasGroup> _rewardsGroup, _dailyGiftGroup;
    Ref<MLDisplay> _rewards;
    Ref<SharedInventoryToast1> _toast;
    Ref<PolishingTextTween> _xpText, _xpGoalText;
    Ref<Image> _progressBar;
    Ref<Object> _levelStar, _newlevelStar;  // the one that shows, and the one that waits; they take turns
    Ref<Object> _leftStarTarget, _starTarget, _rightStarTarget;
    SoundClipPtr _levelUpSound;

    int32_t _oldLevel = 1, _prevProgress = 0;
};

#pragma once

#include "common/audio/clip_field.hpp"
#include "common/localization/text_localized.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/core/ticking_timer.hpp"
#include "lobby/postgame/queue/modal_post_game_step.hpp"

class Button;
class Image;
class MLDisplay;
class MonoTray2;
class PolishingTextTween;
class PostGameStep;
class RainbowStage;
class ServerRequest;
class SharedInventoryToast1;
class SharedPopupText;
class SkeletonAnimationController;
struct LevelProgress;

// The round's XP: its daubs and what multiplies them melt into one number, which runs into the level's bar. When that
// is full it asks the server for the new level, celebrates it, and hands over its rewards at a tap or after a while.
// Then it tells whatever else the round has brought. A tap on a line shows more of that; one button leads on.
class ModalPostGameSummary2 : public ModalPostGameStep {
    REGISTERED_CLASS
public:
    // What stands for one light beside its multiplier.
    struct CardBoostDisplay {
        bool setVisiblity(int32_t boostLevel) const;  // says whether it is that light's

        int32_t _boostLevel = 0;
        Ref<Object> _displayObject;
    };

    static void Make(Step<ModalPostGameSummary2> initialization, const Text& key);
    void postGameSetUp(const Value& req, Action callback);

    void make() override;
    void tapLevelUpCollect();
    void tapContinue();
    void tapLeave();

private:
    void setUpScoring();
    void setUpLogo();
    void setUpCurrentXpProgress(const LevelProgress& level, int32_t earned);
    void animateIn();
    Sequence animateXpEarned();
    void doNext();
    Sequence fillBar(const LevelProgress& level);
    void afterLevelUp(const ServerRequest& reply);
    void levelUpAnimation(int32_t newLevel);
    Sequence levelUpImageBurst(int32_t level);
    void sendLevelImageHome();
    void setCollectDuration();
    void updateCurrencies();
    void tellNews();
    void fitNews();
    void showMore(PostGameStep& step);
    void exit();

    // Authored: the round.
    Ref<CanvasGroup> _scoringArea;
    Ref<Object> _daubRect, _multiplierTransform, _baseMultiplierTransform;
    Ref<Image> _daubIcon, _baseMultiplerIcon;
    Ref<Label> _daubText;
    TextLocalized _multiplierText, _baseMultiplierText;
    std::vector<CardBoostDisplay> _cardBoostDisplays;
    Ref<SharedPopupText> _xpDiffText;
    double _pace = 1;  // until the bar stands; a new level takes its time
    // Authored: the bar.
    Ref<Object> _levelProgress;
    Ref<CanvasGroup> _earnedXpAreaCanvasGroup;
    Ref<Image> _xpPillFill, _levelImage, _giftIcon;
    Ref<PolishingTextTween> _currentXpText, _goalXpText, _levelText;
    // Authored: the new level.
    Ref<Object> _levelUpParent, _levelUpGiftParent;
    float _earnedXpAreaLowY = 0;  // where the bar comes back, below the rewards
    Ref<CanvasGroup> _levelUpBannerCanvasGroup, _levelUpRewardsCanvasGroup, _chargeFX;
    Ref<MLDisplay> _levelUpRewardsDisplay;
    Ref<Button> _claimRewardsButton;
    Ref<SkeletonAnimationController> _popCircle, _smoke;
    Ref<RainbowStage> _stage;
    Ref<SharedInventoryToast1> _toast;
    // Authored: the news.
    Ref<MonoTray2> _news;
    Ref<Object> _newsArea;
    Ref<Button> _continueButton;
    SoundClipPtr _modalIntroSFX, _boosterIntroSFX, _boosterTweenSFX, _xpTweenSFX, _levelUpSFX, _levelRewardSfx,
        _collectSFX, _newsSFX;

    int32_t _oldLevel = 1, _totalXPEarned = 0;
    TabulonMLPtr _levelUpRewardML;
    Ref<Object> _giftOriginalParent, _levelIconOriginalParent;
    std::vector<Action> _lines;  // each tells one of the news
    TickingTimer _timer;
    bool _rewardsCollected = false, _leaving = false;
};

template <>
const std::vector<Field> ConvertStruct<ModalPostGameSummary2::CardBoostDisplay>::fields;
template <>
struct ConvertType<ModalPostGameSummary2::CardBoostDisplay> : ConvertStruct<ModalPostGameSummary2::CardBoostDisplay> {};

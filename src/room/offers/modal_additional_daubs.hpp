#pragma once

#include "bingo/room/views.hpp"
#include "common/audio/sound_player.hpp"
#include "common/localization/text_localized.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "fx/tween/named_eases.hpp"

class ActiveCards;
class AnimationSequenceSkeleton;
class Button;
class Graphic;
class Image;
class MLDisplay;
class ModalBingoRoom;
class Particles;
class ServerRequest;
class SharedCurrencyDisplay1;
class SharedMagicArrow;
class SharedStreakBlastDisplay;
class TabulonML;

// The last chance of a round whose balls have run out: a bow rises beside the cards and shoots a few more daubs at each
// of them, for a price that grows with every shot. Saying no, or letting the time run out, ends the round. It never
// closes; its parts leave the screen.
class ModalAdditionalDaubs : public MonoModal, public IRoundDialog {
    REGISTERED_CLASS
public:
    class StateBingoStreaksActive;
    class StateBingoStreaksInActive;

    static constexpr std::string_view TutorialKey = "tutorials", TimerLengthSetting = "additional_daubs_timer_length",
                                      RoomAdditionalDaubCosts = "bingo_room_additional_daub_costs";
    static constexpr int32_t ShopIdStockUp = 3;

    // From its set-up until it has left: cards, cells and prizes behave otherwise meanwhile.
    static inline const PerWorld<bool> AddtionalDaubsActive;
    // What the results still wait for: the offer's leaving, and the server's answer to the round's end.
    static inline const PerWorld<int32_t> ThreadCount;

    // `afterComplete` runs when the player has declined, `giveUp` when the bow has gone. Nobody runs `afterBuy`.
    static void Make(Action afterBuy, Action giveUp, Action afterComplete, Step<ModalAdditionalDaubs> initialize = {},
                     const Text& key = "modal_additional_daubs");
    void initialize(Action shot, Action skip, Action complete);
    void make() override;

    void tapFire();
    void tapSkip();
    void processInput() override;

    // For tutorials.
    void begin();
    void setTutorialDim();
    void fadeTutorialDim();
    void resetPausedCountdown();
    bool introComplete() const;

protected:
    void onDestroyed() override;

private:
    // It has none before it begins.
    class StateRising;
    class StateOffering;  // until he shoots or declines, or his time runs out
    class StateShooting;
    class StateLosingStreak;
    class StateLeaving;

    void startTutorials();
    void setTutorialActive(bool active);
    void afterTutorials();
    void resetIntro();
    Sequence raiseBow();
    Sequence returnPodium();
    void showArrowTip(bool shown);
    std::shared_ptr<TabulonML> costNow() const;
    void setCostML();
    void setButtonsInteractable(bool interactable);
    void switchButtonsOff();
    void setFills(float amount);
    Sequence shootArrows();

    // Authored.
    Ref<Button> _shopButton, _useButton, _skipButton, _skipTextButton;
    TextLocalized _daubText;
    Ref<SharedCurrencyDisplay1> _currencyDisplay;
    Ref<MLDisplay> _costDisplay;
    Ref<Image> _buttonFill, _timeDownImage;
    Ref<CanvasGroup> _timeDownGroup, _arrowTipGroup, _tutorialDim;
    Ref<Object> _titleArea, _podiumArea, _arrowStart;
    Ref<Object> _podiumFirePosition, _podiumOffPosition, _podiumOnPosition, _titleOffPosition, _titleOnPosition;
    double _titleMoveDuration = 0.6, _podiumMoveDuration = 0.7, _outroDuration = 0.6, _podiumFireDuration = 0.5;
    AnimationEase _introEase = AnimationEase::EaseOutElasticSoft;
    Ref<AnimationSequenceSkeleton> _bow, _glow;
    Ref<Graphic> _glowGraphic;
    Colour _glowFadeInColor, _glowFadeOutColor{1, 1, 1, 0};
    double _glowFadeInDuration = 0.5, _glowFadeOutDuration = 0.5, _glowFadeInInsert = 0.25;
    double _bowIntroInsert = 0.25, _bowOutroInsert = 0.2;
    double _arrowInsert = 0.25, _arrowDuration = 0.5, _daubRequestInsert = 2, _tutorialDimDuration = 0.3;
    Ref<Particles> _arrowTipParticles, _podiumParticles;
    SoundClipPtr _introMusic, _arrowInClip, _arrowReleaseClip, _arrowSkipClip, _countDownClip;
    Ref<MonoStateMachine> _titleStateMachine;
    Ref<SharedStreakBlastDisplay> _streakDisplay;

    Ref<ActiveCards> _activeCards;
    Ref<ModalBingoRoom> _room;
    Action _shotAction, _skipAction, _completeAction;
    std::shared_ptr<TabulonML> _cost;
    std::vector<Ref<SharedMagicArrow>> _arrows;
    SoundPlayer::Source _introSound;
    double _timerLength = 0;
    int32_t _useCount = 0;
    bool _countsForStreak = false;
    bool _tutorialActive = false;  // then there is no hurry, and no way to decline
};

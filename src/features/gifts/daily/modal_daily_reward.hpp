#pragma once

#include "common/audio/clip_field.hpp"
#include "common/localization/text_localized.hpp"
#include "engine/draw/sprite.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/sound/source.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/dialogs/mono_modal.hpp"

class MascotEntrence;
class AnimationSequenceSkeleton;
class AtoBReceiverAnimator;
class Button;
class Particles;
class ServerRequest;
class SharedCurrencyDisplay1;

// Beside the Daily Gift: cheers when it arrives, and whenever it is told to.
class SharedDailyRewardMascot : public Component {
    REGISTERED_CLASS
public:
    void getExcited();

private:
    void onStarted() override { getExcited(); }
};

// The chest of the Daily Gift: what it holds and how that is made up, and either a button that collects it or the time
// until the next. The tokens fly into the wallet when the server has paid them; then the dialog closes.
class ModalDailyReward : public MonoModal {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalDailyReward> initialization = {}, const Text& prefabKey = "modal_daily_reward");

    Event<> onCollect;    // as he asks for what it holds
    Event<> onCollected;  // as the chest bursts
    bool isAboutToBurst() const { return _phase == Phase::Bursting; }

    void tapCollectButton();
    void tapCloseButton();
    void make() override;
    void processInput() override;

    class StateAvailable;
    class StateUnavailable;

private:
    void onDestroyed() override;
    void showAmounts();
    void updateTimer();
    void updateButton();
    void openingAnimation();
    void logClaim(const ServerRequest& reply);
    void collectAnimation();
    void atoB(Sequence& sequence);
    void closingAnimation();
    void sendBirdAway();
    void fadeChestSound();

    // Authored.
    bool _isMainQueue = false;  // the back key does nothing
    SpritePtr _atobSprite;
    Ref<SharedCurrencyDisplay1> _currencyDisplay;
    Ref<SharedDailyRewardMascot> _mascot;  // or none
    Ref<MascotEntrence> _mascotEntrance;   // or none: one who leaves in a way of his own
    Ref<Object> _chest, _animatedChest;    // shut while he waits, and open
    Ref<Button> _collectButton, _closeButton;
    Ref<Label> _levelBonusAmountText, _dailyTokenAmountText, _totalRewardAmountText;
    TextLocalized _levelText, _timeText;
    Ref<Object> _centralModal, _levelBonusTransform, _dailyTokenTransform, _flareBurst;
    Ref<Object> _sidePanel, _dailySpinTransform;  // or none
    SoundClipPtr _collectSound, _chestSound;
    Ref<Particles> _chestParticles;
    Ref<AnimationSequenceSkeleton> _circlePopFx;
    Ref<AtoBReceiverAnimator> _atobAnim;

    enum class Phase { Opening, Open, Claiming, Bursting, Collecting, Leaving };
    Phase _phase = Phase::Opening;
    TickingTimer _timerNextClaim;
    int32_t _totalReward = 0;
    Ref<SoundSource> _chestSoundSource;
    Sequence _introSequence;
};

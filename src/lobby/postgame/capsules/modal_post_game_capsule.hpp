#pragma once

#include <array>

#include "framework/core/ticking_timer.hpp"
#include "lobby/postgame/capsules/chicklet_post_game_capsule.hpp"
#include "lobby/postgame/queue/modal_post_game_step.hpp"
#include "lobby/postgame/queue/post_game_step.hpp"

class Button;
class ChickletMLTokenSupplyBox;
class Label;
class MonoTray2;
class SharedPostGameCapsuleIntro;
struct PostGameCapsuleIntro;

// The supplies that the round has brought, if any.
class PostGameStepCapsule : public PostGameStep {
public:
    using PostGameStep::PostGameStep;

    bool isAvailable() override;
    void run(Action callback) override;
    bool isMoment() override;
    std::vector<PostGameNews> news() override;
};

// They come in up to three capsules, one for each tier of rarity. The player opens these one by one or all at once,
// and what was inside flies into the shed, at a tap or after a while. The server has paid with the round.
class ModalPostGameCapsule : public ModalPostGameStep {
    REGISTERED_CLASS
public:
    using Supplies = ChickletPostGameCapsule::Supplies;

    static void Make(Step<ModalPostGameCapsule> initialization, const Text& key);
    void postGameSetup(Action callback, const Value& req);

    void make() override;
    void tapOpenAll();
    void tapCollect();

    // As they are shown: what he has never seen first, then the rarest, then by falling id.
    static Supplies sortNewTokens(Supplies tokens);

    class StateOpen : public MonoState {};  // of the shed
    class StateClosed : public MonoState {};

private:
    std::array<ChickletPostGameCapsule*, 3> capsules() const;
    bool anyAvailable() const;
    void fillCapsules(const Supplies& supplies, PostGameCapsuleIntro& round);
    void animateIn(int32_t lamps);
    void offerCapsules();
    void showChoice(bool shown);
    void toRewardScreen();
    void displayTierRewards(const Supplies& tokens);
    void layOutSupplies();
    void afterCollect();

    // Authored.
    Ref<SharedPostGameCapsuleIntro> _intro;
    Ref<Label> _textTitle;
    Ref<CanvasGroup> _titleCanvasGroup, _openAllCanvas;
    Ref<Object> _titleArea, _buttonTransform, _backingAreaTransform, _summaryArea, _supplyCloneParent, _host;
    Ref<Button> _collectButton;
    Ref<ChickletPostGameCapsule> _lowRarityCapsules, _medRarityCapsules, _highRarityCapsules;
    float _capsuleSpacing = 370;
    Ref<MonoStateMachine> _shedController;
    Ref<MonoTray2> _tray2;
    Vec2 _supplySpacing{236, 260};
    double _titleTweenSpeed = 1, _backingAreaTweenSpeed = 1, _buttonTransformTweenSpeed = 1;
    double _chargerTweenOnDuration = 0.5;
    SoundClipPtr _openLow, _openMed, _openHigh, _openAll, _collectSuppliesTween;

    std::vector<Ref<ChickletMLTokenSupplyBox>> _displayedTokens;
    TickingTimer _timer;
    bool _choosing = false;  // the capsules wait for him
};

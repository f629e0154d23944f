#pragma once

#include "common/audio/clip_field.hpp"
#include "features/passes/panels/shared_liveop_progress_panel3.hpp"

class Button;

// Puts an event with a single track on the screen: its panel, and three buttons, one for each third of the track, that
// lead there and say how far it is. After a round the buttons are left out.
class SharedProgressManager3 : public MonoStateMachine {
    REGISTERED_CLASS
public:
    using Amount = SharedLiveopProgressPanel3::Amount;
    // Of the buttons, and of the third one's look.
    class StateOn : public MonoState {};
    class StateOff : public MonoState {};
    class StateCompleted : public MonoState {};
    class StateNotCompleted : public MonoState {};

    static inline const PerWorld<int32_t> pieces;  // of the event's item, before the round

    struct Options {
        bool allowClaim = true;
        int32_t opId = 0;  // the panel is built once that operation has been reset; 0: at once
        bool setUpOnStart = true, setupProgress = true;
        Amount customValue = {};  // in place of the player's
    };
    void init(int32_t rewardMilestoneId, const Options& options);
    void setUpPanel(Amount amount);
    SharedLiveopProgressPanel3& panel() const { return *_panel; }

    // The tiers, from 1.
    int32_t targetsPerTier() const { return _tagertsPerTier; }
    int32_t getCurrentTier(int32_t amount) const;
    void tapAnimation(int32_t tier);
    bool animating() const { return _animating; }
    Sequence toTierDisplay(int32_t tier, bool animate);
    void setButtons(int32_t tier);
    void setButtonsInactive();
    void setTierComplete(int32_t tier);
    void updateTierButtons() { setTierComplete(_rewardMilestones->lastCompletedTier()); }

    // The replay.
    Sequence setTrayPostition(int32_t amount, bool animate, bool rewardUnlock, bool custom);
    float getContentPanelPosition() const { return _panel->lastSetPosition(); }
    void resetTrayPosition(float position) { _panel->setTrayOffPosition(position); }
    void setupProgressAreaCustom(int32_t currentProgress) { _panel->setCurrentProgressbarValue(currentProgress); }
    void playIntroAnimation(float contentPosition, Action callback);
    void resetPanelElements(double speed);
    int32_t getCurrentTarget() const;  // of the bar that shows; 0 when none does
    bool atCurrentTarget() const;

private:
    void setButtonTargets();
    void setButtonImage();
    const Milestone& lastOfTier(int32_t tier) const;
    std::vector<MonoStateMachine*> tierButtons() const;

    // Authored.
    Ref<SharedLiveopProgressPanel3> _panel;
    Ref<Object> _buttonParent;  // none where there are no buttons: then all of the following are too
    TextLocalized _textTier1Progress, _textTier1Complete, _textTier2Progress, _textTier2Complete;
    Ref<Button> _tier1Button, _tier2Button, _tier3Button;
    std::vector<Ref<Object>> _tierComplete;
    Ref<MLDisplay> _tier2MlDisplay, _tier3MlDisplay;
    Ref<MonoStateMachine> _tier3Controller;
    float _transitionSpeed = 0.25f;
    SoundClipPtr _transitionSFX, _clickSFX;

    RewardMilestonesPtr _rewardMilestones;
    Options _options;
    int32_t _tagertsPerTier = 0;
    bool _animating = false;
    ScopedConnection _ready, _claims;
};

#pragma once

#include <algorithm>

#include "common/audio/clip_field.hpp"
#include "features/passes/targets/event_tiers.hpp"
#include "framework/states/mono_state_machine.hpp"

class CanvasGroup;
class ChickletPremiumMilestoneLooping;
class Image;
class RedDot;
class SharedLiveopProgressPanelV2;

// Puts an event with tiers on the screen: the panel with one tier's two tracks, a button for each tier, the way to the
// collector's edition, and after the last tier the prize that repeats.
class SharedProgressManagerV2 : public MonoStateMachine {
    REGISTERED_CLASS
public:
    // Of the tiers' buttons.
    class StateSelected : public MonoState {};
    class StateSelectedLocked : public MonoState {};
    class StateNotSelected : public MonoState {};
    class StateNotSelectedLocked : public MonoState {};
    // Of the offer.
    class StatePremiumActive : public MonoState {};
    class StatePremiumInactive : public MonoState {};

    static inline const PerWorld<std::array<int32_t, 3>> Collected;  // in each tier, before the round
    static void NoteCollected(const EventTiers& tiers);

    // The panel is built once the operation has been reset; with 0 at once.
    void init(int32_t premiumMilestoneId, std::optional<std::vector<Text>> rollcallFilters, int32_t opId);
    void setUpPanel();
    void cacheCollectedAmount() { NoteCollected(*_tiers); }

    void tapTier(int32_t tier);  // from 0
    void updateTierState();      // to the one that the player has just reached
    Object* getTierTransform(size_t index) const;
    bool isEventComplete() const { return _currentActiveTier >= std::ssize(_tierCompleteDisplays); }

    bool isPremiumTrackAvailable() const { return _tiers->bought(); }
    void setButtonState();
    void tapPremiumOffer();
    void handleLoopingChickletClaimEnd();

private:
    void onEnabled() override;
    int32_t playedTier() const { return std::min(_tiers->completed(), _tiers->count() - 1); }
    void showPlayersRow();
    void showWhatIsDue();
    void setTiersStates(int32_t tier);
    void showLoopingPrize();

    // Authored.
    Ref<SharedLiveopProgressPanelV2> _panel;
    Ref<MonoStateMachine> _premiumPurchaseController;
    Ref<Image> _collectionItem;
    std::vector<Ref<MonoStateMachine>> _tierStateControllers;
    std::vector<Ref<Object>> _tierCompleteDisplays;
    std::vector<Ref<RedDot>> _tierAlerts;
    SoundClipPtr _tierSwitchAudio;
    Ref<ChickletPremiumMilestoneLooping> _loopingPrize;
    Ref<Object> _loopingPrizeParent, _loopingPrizeActiveParent;  // where it waits, and where it shows

    std::optional<EventTiers> _tiers;
    int32_t _currentDisplayedTier = 0, _currentActiveTier = 0;
    std::optional<std::vector<Text>> _rollcallFilter;
    bool _built = false;
    ScopedConnection _ready;
};

// The medal of the tier that comes next, after the last step of the one before.
class SharedPremiumMilestoneTargetTier : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class StateNextTierSilver : public MonoState {};
    class StateNextTierGold : public MonoState {};

    void setTierState(int32_t tier);  // that it follows
    Image& tierImage() const { return state<StateNextTierSilver>() ? *_imageSilver : *_imageGold; }
    void resetStateTransforms();
    CanvasGroup& burstCanvasGroup() const { return *_burstCanvasGroup; }
    CanvasGroup& rootCanvasGroup() const { return *_rootCanvas; }

private:
    Ref<Image> _imageSilver, _imageGold;
    Ref<CanvasGroup> _burstCanvasGroup, _rootCanvas;
    Vec2 _defaultPosition;
    std::vector<Ref<Object>> _stateTransforms;
};

#pragma once

#include <deque>

#include "common/audio/clip_field.hpp"
#include "common/localization/text_localized.hpp"
#include "features/passes/bingopass/bingo_pass.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "services/alerts/alert.hpp"

class BingoPassHeader;
class BingoPassTrack;
class Button;
class MonoTray2;
class RedDot;

// The Story Pass: missions on one tab, and on the other the rewards that their points reach. Missions are claimed one
// after the other; meanwhile the dialog neither closes nor changes its tab.
class ModalBingoPassV2 : public MonoModal {
    REGISTERED_CLASS
public:
    static constexpr const char* key = "modal_bingo_pass_v2";
    static void Make(Step<ModalBingoPassV2> initialization = {}, const Text& prefabKey = key);

    // What waits to be claimed on either tab.
    struct Alerts {
        AlertPtr BingoPassGoalsAlert, BingoPassRewardsAlert;
    };
    static Alerts BingoPassAlerts();

    Event<> passLevelUp;      // the header passes a target
    Event<> missionRollOver;  // the server has been asked for the new day's missions

    void make() override;
    void close() override;
    const TypeRowPtr& bingoPassRow() const { return _pass->row; }

    // For the rows of missions. Whose turn has come says when it is over.
    void enterQueue(Action callback);
    void finishedQueueAction();
    void handleMilestoneProgress();

    void tapGoals();
    void tapRewards();
    void tapInfo();
    void tapAdvanceTier();
    void tapPremiumOffer();

private:
    class StateGoals : public MonoState {};
    class StateRewards;

    void tick();
    void setResetTime();
    void checkMissionResetTime();
    void afterMissionSync();
    std::vector<TypeRowPtr> givenMissions() const;
    void setMissions();
    void scrollToClaimable();  // the first one, if any
    void setQueueActive(bool active);
    void runNextInQueue();
    void handlePremiumAvailablilityUpdated();
    void popPremium();
    void showPremiumOffer();
    void resetInventoryAfterAdvancingTier();
    Text setting(std::string_view name) const { return Text((*data())[name].text()); }

    // Authored.
    Ref<BingoPassHeader> _header;
    Ref<BingoPassTrack> _track;
    Ref<MonoTray2> _missionTray;
    Ref<RedDot> _goalsRedDot, _rewardsRedDot;
    Ref<Button> _rewardsTabButton, _closeButton;
    Ref<Object> _premiumButton;
    Ref<Image> _background;
    Ref<Label> _seasonText, _devLabel;
    TextLocalized _seasonCountdown, _resetCountdown;
    SoundClipPtr _popOpenSfx, _purchaseRewardSfx, _collectionItemAddedSfx;

    std::optional<BingoPass> _pass;
    Ref<LiveOperation> _liveOp;
    std::vector<int32_t> _missionGroups;
    std::vector<TypeRowPtr> _missions;  // as they were listed
    std::deque<Action> _missionClaimQueue;
    bool _isQueueActive = false, _rollOverWaits = false;
    std::optional<int64_t> _resetTime;  // none while the server is asked
    ScopedConnection _unlockListener;
};

#pragma once

#include "lobby/pregame/dialogs/modal_pre_game.hpp"

class ChickletTab;
class RedDot;
class RewardMilestones;
class SharedCurrencyDisplay1;
class SharedEndPreview;
class SharedPreviewArea;
class SharedProgressManager3;
class SharedProgressManagerV2;
class TabControl;

// The choice of light and cards for a round of an event, covered until the event has begun and once it is over. Its row
// names the event ("scheduler_id" or "scheduler_thread"). The track is the event's own unless "reward_milestone_id"
// says otherwise, and so are its name, its item and, unless the row names a pack, its emblem.
class ModalPreGamePremiumMilestone2 : public ModalPreGame {
    REGISTERED_CLASS
public:
    static constexpr int32_t EducationPopSetting = 672;

    class ParentState;
    class StateLoading;
    class StatePlayBingo;
    class StateProgress;

    // When the packs that its row asks for are there.
    static void Make(Step<ModalPreGamePremiumMilestone2> afterMake, const Text& prefabKey);

    void make() override;
    void setTab(int32_t id);  // 1: the rooms, 2: the track
    void tapProgress();
    void tapCurrencyInfo();
    void tapHelp() { tapEducation(); }
    void tapDaubShop();
    void tapToTheBooks();
    void tapPlayAnyway();
    void tutorialEconScalingModal();

private:
    void onDestroyed() override;
    void initPregameChicklet(ChickletPreGame& chicklet) override;
    Value itemPicture() const;
    Text eventName() const;
    void showEvent();
    void showTrack();
    void updateEventTime();
    void awaitEvent();
    void handleOpReady();
    void explain();

    // Authored.
    Ref<SharedPreviewArea> _preview;
    Ref<SharedEndPreview> _endPreview;
    Ref<Object> _allFound;                               // covers the lights when more finds bring nothing
    Ref<SharedProgressManager3> _sharedProgressManager;  // the one or the other
    Ref<SharedProgressManagerV2> _sharedProgressManagerV2;
    Ref<Object> _trackMascot;  // may be none
    Ref<TabControl> _tabControl;
    Ref<ChickletTab> _tabProgress;
    Ref<RedDot> _notifProgress;
    Ref<SharedCurrencyDisplay1> _bingoTokenDisplay;
    Ref<Label> _title, _timeLeft, _itemCount;
    std::vector<Ref<Image>> _itemImages;

    Ref<LiveOperation> _op;
    std::shared_ptr<RewardMilestones> _rewardMilestones;
    TickingTimer _eventTimer;
    ScopedConnection _readyListener;
    bool _readyForTutorial = false;
};

#pragma once

#include "features/decorating/dialog/listener_pause.hpp"
#include "features/decorating/dialog/shared_mascot.hpp"
#include "features/decorating/tree/crafting_node.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/dialogs/mono_modal.hpp"

class Label;
class ContextObservers;
class ProgressCraftingLiveOperation;
class ServerRequest;
class SharedDesignerPass;
class SharedDesignerPointsIcon1;
class SharedEndPreview;
class SharedMascotDialog;
class SharedPreviewArea;
class SharedSupplyBoxGift;
class SharedVovudiVevovIconTray;
class SharedVovudiVevovProgress;
namespace Zolvane::Tutorial {
class Tutorial;
}

// The dialog of a season of decorating, which shows either its rooms side by side or one room from within. It finishes
// a room or an area by itself as soon as all that belongs to it is made, plays the first tutorial, and closes
// everything when the season is over. How rooms are laid out and celebrated is left to a subclass.
class ModalVovudiVevov : public MonoModal, public ListenerPause {
    REGISTERED_CLASS
public:
    static constexpr const char* SkipFunctionFlag = "vovudi_vevov_seen";
    static ModalVovudiVevov* Open();  // the one that is open, or none

    ProgressCraftingLiveOperation* op() const;  // none when the calendar has no such season
    const CraftingNode* activeAreaNode() const { return _activeAreaNode ? &*_activeAreaNode : nullptr; }
    const CraftingNode* activeRoomNode() const { return _activeRoomNode ? &*_activeRoomNode : nullptr; }
    std::optional<CraftingNode> lastVisitDecorationNode;
    Value setting(std::string_view key) const;  // of the dialog's data
    bool isTutorialActive() const { return _tutorialActive; }
    bool isStateArea() const;
    bool isStateRoom() const;
    bool modalAreaCraftState() const;  // the area in view is being finished, or has just been

    SharedVovudiVevovIconTray* roomTray() const;
    SharedVovudiVevovIconTray* decorTray() const;
    SharedVovudiVevovProgress* progressInfo() const;
    Object* headerParent() const { return _headerParent.get(); }

    // The pause also puts up the animation screen, which takes all taps.
    void setPause() override;
    void releasePause() override;
    Object* animationScreen() const { return _animationScreen.get(); }
    void setAnimationScreen(bool shown);
    void setAnimationScreenIgnoreTop(bool ignore);

    void switchToRoom(const CraftingNode& node);
    virtual void animateToCraftingModal(const CraftingNode& /*node*/, Action /*callback*/ = {}) {}
    virtual void onRoomUnlock() {}
    Event<const CraftingNode&> onPieceArrived;  // it has got its colours
    static void clearAnchor(Object& anchor);

    void make() override;
    void processInput() override;
    void close() override;
    virtual void tapClose() {}
    virtual void tapBack() {}
    void tapHelp();
    void tapStorage();
    void tapShop();
    void tapProfile();

    // For the tutorial.
    void tryEnableSkipButton();
    void disableSkipButton();
    void tapSkipButton();
    virtual void payStartSupplyBox(Action onClose);
    virtual void payStartSupplyBoxTutorial() { payStartSupplyBox({}); }
    bool starterBoxCame() const { return _starterBoxCame; }        // or there is none to open
    bool starterBoxPutAway() const { return _starterBoxPutAway; }  // the same
    bool levelIsDue() const;                                       // of the style points; it comes when nothing pauses
    bool hammerRests() const { return !_listenersPaused; }         // what it was to make has come, or was refused

    class ParentState;
    class StateArea;
    class StateRoom;

protected:
    void onDestroyed() override;

    virtual void setupCraftingNodes() {}
    virtual void createCraftingNodes(const CraftingNode& /*parentNode*/) {}
    virtual void roomBoundsSetup() {}
    virtual void areaBoundsSetup() {}
    virtual void clearRoom() {}
    // These two get the listener pause and a pause of the lobby's observers, and release both.
    virtual void roomCrafted(const CraftingNode& /*room*/) {}
    virtual void areaCrafted(const CraftingNode& /*area*/) {}
    virtual void afterTutorialSkip();

    bool showsDesignerPass() const;
    void showArea();
    void releaseObservers(Action afterResume = {});
    void premiumEducation();
    TypeRow* tutorialRow() const;
    std::vector<TypeRow*> lessons() const;  // that he has not had yet
    void payStarterBox(const Value& mascotPicture, SharedMascot::Facing facing, Action onClose);

    Ref<SharedDesignerPass> _sharedDesignerPass;  // authored
    Ref<ProgressCraftingLiveOperation> _op;
    std::optional<CraftingNode> _activeRoomNode, _activeAreaNode, _lastVisitRoomNode;
    Ref<SharedVovudiVevovIconTray> _roomTray, _decorTray;
    Action _afterDecorCreated;  // runs once, when the next room has been laid out

private:
    void setUp();
    void onReady();
    void playTutorial();
    bool playLesson();
    void startTimer();
    void checkNodeComplete();
    void afterCraft(const CraftingNode& node, const ServerRequest& reply);
    void endPause();
    void skipTutorialDialogs();
    void openStarterBox(const TabulonMLPtr& payout, const Value& mascotPicture, SharedMascot::Facing facing,
                        Action onClose);
    void goToRoom();

    // Authored.
    Ref<Object> _headerParent, _animationScreen, _skipButton;
    Ref<SharedVovudiVevovProgress> _progressInfo;
    Ref<SharedSupplyBoxGift> _supplyBoxGift;
    Ref<SharedPreviewArea> _preview;
    Ref<SharedEndPreview> _endPreview;
    Ref<SharedDesignerPointsIcon1> _sharedDesignerPointsIcon;
    Ref<Label> _eventIdText;

    TickingTimer _t;
    ScopedConnection _readyFlag;  // waits for the season to be ready
    bool _tutorialActive = false, _starterBoxCame = false, _starterBoxPutAway = false;
    std::shared_ptr<Zolvane::Tutorial::Tutorial> _activeTutorial;
    std::vector<Ref<SharedMascotDialog>> _createdDialogs;
    std::vector<Ref<ModalBlocker>> _createdBlockers;
    Ref<ContextObservers> _pausedObservers;
    TabulonMLPtr _lastPayout;  // of a room or an area, whose celebration may never come
};

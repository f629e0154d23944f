#pragma once

#include <memory>

#include "engine/motion/sequence.hpp"
#include "framework/dialogs/mono_modal.hpp"

class Button;
class ServerRequest;
class SharedClubCardArea;
class SharedClubCollectionArea;
class SharedClubCompletionArea;
class SharedClubLeader;

// Henrik's room: the player's club. It fetches what the week's collection is and hands that to its areas, which do the
// rest. Without a club it opens the search for one. There is one room at a time: it closes when the player is not in
// its club any more, or when another opens.
//   ModalClubView::Make([](ModalClubView& hub) { hub.init(); });
class ModalClubView : public MonoModal {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalClubView> initialization, const Text& prefabKey = "modal_club_view");
    static ModalClubView* Open();  // the one on the screen, or none
    static bool IsClubOpen() { return Open() != nullptr; }
    static void InteractButtons(bool active);  // all of the open hub's; none: nothing

    void init();
    void init(const ServerRequest& reply);  // to "ClubCollection", when the caller has one
    void eventEnd();                        // the collection's time is over: fetches the next

    bool isBeforeHim() const;  // his own club, and no dialog covers it
    bool introAnimationDone() const { return _introAnimationDone; }
    Event<> IntroAnimationComplete;
    bool inTutorial() const { return _inTutorial; }
    static bool isProgressionLobby();
    SharedClubCollectionArea* ClubCollectionArea() const { return _collectionArea.get(); }
    int32_t scheduleId() const;  // 0 while it loads
    Value collection() const;
    int32_t endTime() const;
    bool hasAvailableTutorials() const;
    void playTutorials();
    void putOffTutorials();  // they come again

    void tapClose();
    void tapChatProgression();
    void make() override;
    void close() override;
    void processInput() override;

    // By tutorials; 1 is on.
    void setClose(int32_t on);
    void setTutorialFlag(int32_t on);
    void setTutorialBlocker(int32_t on);
    void setCardContentTopLayer();
    void setCardContentDefault();

    class ParentState;
    class StateLoading;
    class StateLoaded;

private:
    using Reply = std::shared_ptr<const ServerRequest>;
    void onCreated() override;
    void userUpdated();
    void load();
    void gotCollection(const ServerRequest& reply);
    void sellLeftOver();
    void showAreas();
    void hideWaiting();
    Sequence playIntroAnimation();
    Sequence playOutroAnimation();
    bool held() const { return !_canClose || _inTutorial; }
    void leaveAtOnce();  // or as soon as nothing holds it
    void holdEnded();

    // Authored.
    Ref<Object> _animationBlocker, _tutorialBlockerFull;
    Ref<SharedClubCollectionArea> _collectionArea;
    Ref<SharedClubCompletionArea> _completionArea;
    Ref<SharedClubCardArea> _clubCardArea;
    Ref<SharedClubLeader> _clubLeaderArea;
    Ref<CanvasGroup> _canvasGroup, _buttonParent, _backgroundCanvas, _waiting;
    Ref<Button> _chatButtonProgression;
    float _cardAreaOffPosition = 1100, _collectionAreaOffPosition = 1100, _membersBarButtonOffPosition = -700;
    float _cardAreaOffPositionOutro = -1100, _collectionAreaOffPositionOutro = 1100;
    Ref<Object> _cardAreaRect, _collectionAreaRect, _membersBarRect;
    double _backgroundCanvasFadeInTime = 0.8;

    Reply _r;
    Text _club;  // its id
    Sequence _intro, _showWaiting;
    Ref<Object> _cardAreaHome;  // while a tutorial has lifted it above all else
    size_t _clubCardAreaSiblingIndex = 0;
    int32_t _asked = 0;  // when the last collection was fetched
    bool _canClose = true, _inTutorial = false, _introAnimationDone = false;
    bool _mustClose = false;  // as soon as nothing holds it
    bool _leaving = false;
};

namespace Helpers {
void OpenClub();  // his own, or the search for one; below its level he is told so
inline void openClub() {
    OpenClub();
}
}  // namespace Helpers

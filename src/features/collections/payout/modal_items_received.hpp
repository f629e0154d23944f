#pragma once

#include <array>

#include "common/audio/clip_field.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/dialogs/mono_modal.hpp"

class AnimationSequenceSkeleton;
class Button;
class Image;
class Label;
class LobbyPause;
class MLDisplay;
class Particles;
class ServerRequest;
class SharedInventoryToast1;

struct ItemsReceivedOptions {
    // Runs twice when there is something to show: as the things have landed, and as the dialog closes. Who must go on
    // only once wraps it in `once`, or listens to `onClose`.
    Action resumeUpdate = {};
    bool atob = true;                    // the things fly to their counters
    Action onTapClaim = {};              // in place of the flight: the caller starts that himself, with `animateOut`
    const ServerRequest* req = nullptr;  // what it says was converted is shown last
    Object* origin = nullptr;            // of those conversions
    bool autoClaim = false;              // without a tap
    // A dialog below that closes next: it goes as the things fly off, and does not light up once more.
    Ref<MonoModal> closesNext = {};
};

// The dialog in which nearly all features hand over what the player has got: up to three rows of things, which fly to
// their counters when he claims them. The tap after that hurries it. Nothing is paid here; the server has done that.
//   ModalItemsReceived::Make(reply, once(next));
// With nothing to show it closes within Make. That gives none only when the template is missing, and resumes then too.
class ModalItemsReceived : public MonoModal {
    REGISTERED_CLASS
public:
    using Options = ItemsReceivedOptions;
    static ModalItemsReceived* Make(const TabulonMLPtr& payout, Options options = {});
    static ModalItemsReceived* Make(const ServerRequest& req, Action pause = {});  // its "payout"
    static ModalItemsReceived* Make(int32_t id, std::string_view typeTable, Action resumeUpdate = {}, bool atob = true);
    static ModalItemsReceived* MakeBingoPass(const TabulonMLPtr& payout, Options options = {});
    static ModalItemsReceived* MakeRestore(const TabulonMLPtr& payout, Action resumeUpdate = {}, bool atob = true);
    // The present of a tutorial, which is put into the player's rows on the device. It outlives the screen.
    static ModalItemsReceived* MakeTutorialPayout(const Text& tutorialKey);
    static void MakeTutorialPayoutLobby() { MakeTutorialPayout("TutorialLobby"); }
    static void MakeTutorialPayoutGame5() { MakeTutorialPayout("TutorialGame5"); }

    static ModalItemsReceived* Open();  // one that is open now, or none

    void setTitleText(const Text& title);
    void setPause(Action resumeUpdate) { _resumeUpdate = std::move(resumeUpdate); }
    void setCachedItemConversions(const Map& conversions) { _customConversions = conversions; }  // not the reply's
    void addItemToTray(Object* item);              // beside the payout's things
    void countWithIt(const TabulonMLPtr& payout);  // what flies at the same time from another place
    static void placeChicklets(Object& holder, Object& parent);
    void playSound() const;

    void tapClaim();
    void animateOut();
    void leadsOn() { _leadsOn = true; }  // to another dialog, at once: between the two the screen stays in the dusk
    void processInput() override;
    void close() override;

    class ParentState;
    class StateFew;
    class StateMany;
    class StateMore;

private:
    void present(const TabulonMLPtr& payout, Options options);
    void appear();
    void closeEmpty();
    bool inOneRow() const;
    std::array<MLDisplay*, 3> grids() const;
    void layOut(size_t rows);
    void fitRows();
    void hurry();
    void lowerToast(Action then);
    void holdBackPayout();
    void tryDone();
    void done();
    void runDoneCallbacks();
    void runItemConversion(Action then);
    void onDestroyed() override;
    void release();

    // The ways to open one: received_opening.cpp.
    static ModalItemsReceived* open(const Text& path, const TabulonMLPtr& payout, Options options);
    static void Wake(Object& asleep);
    void holdPurse();  // for what was paid before: the screen's own counters, too, only rise as it lands
    void flagTutorialPause();

    // How it comes in, and how its things fly: received_animations.cpp.
    void animate2();
    void showThings();
    Sequence& slide(Sequence& sequence, float bannerY, float buttonY, float alpha, double seconds);
    void fadeWhatClosesNext();
    void fly();

    // Authored.
    Ref<MLDisplay> _grid1, _grid2, _grid3;
    Ref<Object> _tray1, _tray3;
    Ref<Object> _rows;  // holds the three, and is scaled so that they fill this much
    Vec2 _rowsRoom{1080, 600}, _slotRoom{229, 232};
    float _greatestScale = 1.19f;
    Ref<Image> _burst;
    Ref<Particles> _burstParticles;
    Ref<CanvasGroup> _claimButtonGroup, _banner;
    Ref<Button> _claimButton, _claimScreen;
    Ref<Label> _textTitle;
    Ref<SharedInventoryToast1> _toast;
    SoundClipPtr _collectionSound, _introAnimateSfx;
    Ref<AnimationSequenceSkeleton> _fairyGodMother, _popCircles;
    Ref<Object> _fairyGodMotherTransform;
    Text _fairyGodMotherAnimation, _fairyGodMotherExitAnimation;
    float _tweenSpeedupSpeed = 2;

    TabulonMLPtr _payout, _tutorialZML;
    Action _resumeUpdate, _onTapClaim, _callback, _purseRises;
    std::shared_ptr<const ServerRequest> _req;
    std::optional<Map> _customConversions;
    Ref<Object> _originPoint;
    Ref<MonoModal> _closesNext;
    Ref<SharedInventoryToast1> _ownToast;  // where the template has none
    std::shared_ptr<LobbyPause> _lobby;    // while things are handed over
    size_t _childCount = 0;
    Routine _introDue;
    Sequence _intro;
    bool _atoB = true, _autoClaim = false;
    bool _claimStarted = false, _closeLocked = false, _leadsOn = false;
    bool _tutorialPayoutComplete = false, _tutorialPauseComplete = false;  // tutorials wait for these
};

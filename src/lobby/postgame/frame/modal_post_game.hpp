#pragma once

#include "base/geometry/colour.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "fx/skeleton/skeleton_player.hpp"

class PostGameQueue;
class SharedPopupText;
class TabulonRow;

// The frame that stays through all the steps after a round: one veil below their dialogs, and above them a crumb for
// each step and the buttons that skip and hurry. The speed of all tweens is its own for as long as it is open.
class ModalPostGame : public MonoModal, public IFastForward {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalPostGame> initialization, const Text& key);

    // By its queue.
    ModalPostGame& initPostGameQueue(PostGameQueue& queue);
    void updateBreadCrumbs();  // the step at the queue's head is about to begin
    void animateIn();          // its buttons; until then nothing of it shows
    void coverRoom();          // its veil and its crumbs
    void disableButtons();
    void hideSkip();               // there is nothing left to skip
    void showSkip();               // there is again
    void giveWay(bool toAButton);  // of the step, in their place; else to a thumb that taps on, for a moment

    void showTopBar();
    void tapSkip();
    void fastForward(bool swapSetting);
    bool fastForward() const override { return _fastForwardEnabled; }
    bool IsFastForwardEnabled() const { return _fastForwardEnabled; }

    void make() override;
    void close() override;
    void processInput() override {}

private:
    void setupEventUnlock();
    void featureUnlocksUpdated(TabulonRow* row);

    // Authored.
    Ref<CanvasGroup> _veil, _buttonGroup, _skipGroup;
    Ref<Object> _buttonTranform, _topBarTransfrom, _breadCrumb;
    Ref<MonoStateMachine> _fastForwardButtonStates;
    Colour _breadCrumbFilledColour;
    Ref<SharedPopupText> _fastForwardPopupText;
    Text _playlist;  // from now until the screen goes

    Ref<PostGameQueue> _queue;
    std::vector<Ref<Object>> _breadCrumbs;
    size_t _currentBreadcrumb = 0;
    Routine _answering;
    bool _fastForwardEnabled = false;
    float _buttonInitialY = 0;
};

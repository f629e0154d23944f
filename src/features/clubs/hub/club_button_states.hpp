#pragma once

#include "base/value/value.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/states/mono_state_machine.hpp"

class Image;
class Label;
class LayoutElement;
class SharedPopupText;

// The club in the lobby. It says from which level clubs are open, or that there is one to join. For a member it is
// wider: how full his card is, a light for each daub that waits for him, and how long this week's keepsakes can be won.
class ClubButtonStates : public MonoStateMachine {
    REGISTERED_CLASS
public:
    void tapMe();
    void tapJoinClub();

    // By tutorials; 1 is on.
    void setClubTutorialImage(int32_t on);
    void setClubTutorialHighlight(int32_t on);
    void bringForward(int32_t on);

    class ParentState;
    class StateLoading;
    class StateInClub;
    class StateNotInClub;
    class StateLocked;

    // Of each counter.
    class StateReady;
    class StateNotReady;

private:
    void onStarted() override;
    void updateDetails();

    // Authored.
    Ref<Label> _levelReq, _progressText, _textTimer;
    Ref<Object> _timeArea;  // around its text
    Ref<Object> _tutorialHighlight, _tutorialHighlightInClub;
    Ref<Image> _progressBar;
    Ref<LayoutElement> _layoutElement;
    std::vector<Ref<MonoStateMachine>> _daubCounters;
    Ref<SharedPopupText> _lockedPopupText;
};

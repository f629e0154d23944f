#pragma once

#include "base/value/value.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/states/mono_state_machine.hpp"

class Button;
class Image;
class Label;
class SharedPopupText;

// The club in the lobby. It says from which level clubs are open, or that there is one to join; and for a member how
// full his card is, how many daubs wait for him, and how long this week's keepsakes can be won.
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

private:
    void onStarted() override;
    void updateDetails();

    // Authored.
    Ref<Button> _button;
    Ref<Label> _levelReq, _progressText, _textTimer;
    Ref<Object> _timeArea;  // around its text
    Ref<Object> _tutorialHighlight, _tutorialHighlightInClub;
    Ref<Image> _progressBar;
    Ref<Object> _daubBadge;  // with the number of waiting daubs
    Ref<Label> _daubCount;
    Ref<SharedPopupText> _lockedPopupText;

    int32_t _asked = 0;  // when the last collection was fetched
};

#pragma once

#include "common/localization/text_localized.hpp"
#include "data/live/row.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/core/mono_state_machine.hpp"

class SharedAvatarRound;

// The banner of the member who has called the most balls this week, with the club's cup. The cup is struck whenever a
// called ball hits somebody.
class SharedClubLeader : public MonoStateMachine {
    REGISTERED_CLASS
public:
    void init(int32_t scheduleId);
    TabulonRowPtr detectLeader() const;  // or none

    Sequence playIntroAnimation();
    Sequence playOutroAnimation();
    void hitEffect();
    Sequence popAll(bool popTickets);

    class ParentState;
    class StateVacant;
    class StateFilled;

private:
    void fill();

    // Authored.
    Ref<Object> _bannerTransform, _cupTransform;
    Ref<Label> _leaderNameText;
    TextLocalized _textLeaderCalledPlural, _textUserCalledPlural;
    Ref<SharedAvatarRound> _avatar;
    double _bannerDuration = 0.4;

    int32_t _scheduleId = 0;
    ScopedConnection _following;
};

#pragma once

#include "common/localization/text_localized.hpp"
#include "data/live/row.hpp"
#include "engine/motion/curve.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/states/mono_state_machine.hpp"

class CanvasGroup;
class Image;
class SharedAvatarRound;

// The banner of the member who has called the most balls this week, with the club's cup. Whenever a called ball hits
// somebody the cup is struck, and balls, members and what they have won hop out of it.
class SharedClubLeader : public MonoStateMachine {
    REGISTERED_CLASS
public:
    void init(int32_t scheduleId);
    TabulonRowPtr detectLeader() const;  // or none
    void tapLeader();

    Sequence playIntroAnimation();
    Sequence playOutroAnimation();
    void hitEffect();
    Sequence popAll(bool popTickets);

    class ParentState;
    class StateVacant;
    class StateFilled;

private:
    void fill();
    void burn();
    void resetPopEffect();
    // Side by side with the others of its kind.
    Sequence popEffect(Object& element, size_t nth, size_t count, float size = 1);

    // Authored.
    Ref<Object> _bannerTransform, _cupTransform, _flameTransform;
    Ref<Image> _bannerImage;
    double _bannerDuration = 0.4, _bannerImageFlashDuration = 0.4, _flameAnimationInsertPoint = 0.4;
    Ref<Object> _contentRect;
    float _contentRectStartPosition = -60;
    Ref<CanvasGroup> _contentCanvasGroup;
    double _contentFadeDuration = 0.25, _contentMoveDuration = 0.3;
    float _outroCupPosition = 1000;
    double _outroCupDuration = 0.5;
    Ref<Label> _leaderNameText;
    TextLocalized _textLeaderCalledPlural, _textUserCalledPlural;
    Ref<SharedAvatarRound> _avatar;

    std::vector<Ref<Object>> _listShuffleClubBalls, _listShuffleTickets, _listShufflePoints;
    std::vector<Ref<SharedAvatarRound>> _listShuffleMembers;
    float _popEffectXBound = 50, _popEffectMinY = 50, _popEffectMaxY = 250, _shuffleRotateRange = 50;
    float _shuffleMemberScale = 1;
    double _shuffleMoveDuration = 0.5, _shuffleIntervalMinRange = 0.1, _shuffleIntervalMaxRange = 0.5;
    double _introPopBallsInsertPosition = 0.4;

    int32_t _scheduleId = 0;
    TabulonRowPtr _leader;
    ScopedConnection _following;
    Sequence _popping, _burning;
};

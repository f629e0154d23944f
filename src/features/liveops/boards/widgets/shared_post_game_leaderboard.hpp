#pragma once

#include "common/audio/clip_field.hpp"
#include "common/localization/text_localized.hpp"
#include "data/types/type_row.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/states/mono_state_machine.hpp"

class ChickletLeaderboard;
class GlintSparkleAnimation;
class Graphic;
class Image;
class MonoTray2;
class PolishingTextTween;

// Tells from the reply to "DailyTournamentScoring" what a round has done: the points slide into the player's score, his
// row climbs past the others, and the band above moves on when he has reached a better tier. His row stays in the
// middle while the list moves behind it, except near the list's ends.
class SharedPostGameLeaderboard : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static SharedPostGameLeaderboard* Make();

    // Shows how things stood before the round. Without a reply it does nothing, and never calls back.
    void setUp(const Value& req, Action onSetUpComplete = {});
    void animateScoreDiff(Action callback);  // all of it; the callback comes once

    int32_t scoreToNextTier() const { return _scoreToNextTier; }
    bool maxTier() const { return !_nextTier; }

private:
    class StateLoaded;
    void setUpTiers(const Value& req);
    void setUpRank(const Value& req);
    void setToPrevious();
    void placeRows(float myIndex);
    void updateTimer();
    Sequence animatePostionChange();
    Sequence tierUpPopUp();
    void animateTierChange();

    // Authored.
    Ref<MonoTray2> _tray;  // as high as what can be seen of it
    Ref<ChickletLeaderboard> _myChicklet;
    Ref<PolishingTextTween> _playerScore;
    Ref<Label> _scoreDiffText, _tierName;
    Ref<Graphic> _myChickletFlashOverlay;
    Ref<Object> _tierBanner;  // slides from one tier to the next
    Ref<Image> _tierIcon, _nextTierIcon, _levelUpTierIcon, _tierUpIcon;
    Ref<Object> _nextTierGroup, _tierUpPopUp;
    Ref<GlintSparkleAnimation> _tierGlint;
    TextLocalized _timeLeft, _nextTierXP, _tierUpText;
    SoundClipPtr _goingUpSound, _scoreDiffSfx, _newPositionSound;
    float _chickletSpacing = 98, _myExtraRoom = 12;
    double _pace = 1;  // of all its moves and pauses

    struct Other {
        Ref<ChickletLeaderboard> row;
        int32_t rank, shownRank;  // `rank` is that after the round
    };
    std::vector<Other> _others;
    int32_t _myPrevIndex = 0, _myAfterIndex = 0;  // how many of them stand above him
    int32_t _endTime = -1, _scoreToNextTier = 0;
    int32_t _myRankPrev = 0, _myRankAfter = 0, _myScorePrev = 0, _myScoreAfter = 0;
    TypeRowPtr _currentTier, _nextTier;
    bool _tierUp = false;
    Action _onAnimationComplete;
};

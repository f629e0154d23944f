#pragma once

#include "bingo/score/scoring_event.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/scene/component.hpp"

class CanvasGroup;
class Image;
class Label;
class PolishingTextTween;
class ScoreKeeping;

// The player's badge in the room: his picture and the round's points. A card pops up on it with each bingo, and a word
// rises from it when he finds a bonus. Only those who play for tournament points have one.
class SharedPlayerRoomIcon : public Component {
    REGISTERED_CLASS
public:
    static SharedPlayerRoomIcon* Make();
    Image* icon() const { return _icon.get(); }

    void updateScore(int32_t newScore, bool bingo);
    Sequence animatePointsEarned(const ScoringEvent& event);
    Sequence animateEarnedInstantWin();
    Sequence animateEarnedDoublePoints(int32_t bonus = 0);
    Sequence animateEarnedDoublePayout();
    void setBingoAnimation();
    void setBingoAnimationAlt();

    void tutorialHide();
    void animateOut();

private:
    void onStarted() override;
    Sequence rise(CanvasGroup* word, double seconds);

    // Authored.
    Ref<Image> _icon, _doubleXp, _doublePayout;
    Ref<CanvasGroup> _bingoCanvasGroup, _bingoPropCanvas, _canvasGroup;
    Ref<Object> _bingoBurstBacking;
    Ref<PolishingTextTween> _pointScore;
    Vec2 _bingoPropStart{0.5f, 0.5f}, _bingoPropEnd{1, 1};
    Ref<Label> _textDoubleXp, _textDoublePayout, _textInstantWin;
    Ref<CanvasGroup> _doubleXpCanvasGroup, _payoutCanvasGroup, _instantWinCanvasGroup;

    Ref<ScoreKeeping> _scoreKeeper;
    Sequence _prop, _word;
};

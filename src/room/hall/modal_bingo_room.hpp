#pragma once

#include "bingo/caller/bingo_ball_caller.hpp"
#include "bingo/room/views.hpp"
#include "common/localization/text_localized.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "fx/tween/named_eases.hpp"

class ActiveCards;
class BingoBallDisplay;
class BingoCardPlacer;
class BingoInformation;
class Button;
class GradingOverlay;
class Image;
class ModalConfirm1;
class ParticleTrailCreator;
class SharedBingoCounter;
class SharedCurrencyCounter;
class SharedStreakBlastRewardsIntro;
class SkeletonAnimationController;

// The bingo room: the balls on the left, the cards in the middle, the power-up on the right, and the story's scene
// behind them. It only shows; the round runs without it, and the room's animator calls it when something happens there.
// Other views find their way to the cards, the counters and the trails through it.
class ModalBingoRoom : public MonoModal, public IRoomView {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalBingoRoom> initialization, const Text& key);
    static ModalBingoRoom* current();  // of the open screen, or none

    // What stands in it. Each may be none.
    BingoCardPlacer* bingoCardPlacer() const { return _bingoCardPlacer.get(); }
    BingoBallDisplay* ballCallDisplay() const { return _ballCallDisplay.get(); }
    ParticleTrailCreator* trailCreator() const { return _trailCreator.get(); }
    SharedCurrencyCounter* sicCurrencyCounter() const { return _sicCurrencyCounter.get(); }
    SharedCurrencyCounter* sicCurrencyCounterPostGame() const { return _sicCurrencyCounterPostGame.get(); }
    Object* sicAnimTarget() const { return _sicAnimTarget.get(); }  // where collected items land
    Object* itemsOrigin() const { return _itemsOrigin.get(); }
    SkeletonAnimationController* animationController() const { return _animationController.get(); }  // the mascot
    BingoInformation* bingoInfo() const { return _bingoInfo.get(); }
    bool countsForStreak() const;

    // Packs of English voices; empty for the usual ones.
    const Text& readySfxBundle() const { return _readySfxBundle; }
    const Text& goSfxBundle() const { return _goSfxBundle; }
    const Text& bingoSfxBundle() const { return _bingoSfxBundle; }
    const Text& ballCallSfxBundle() const { return _ballCallSfxBundle; }

    Object* cardHolder() override;
    void addCard(ICardView& card) override;
    void offerAdditionalDaubs(Action afterComplete) override;
    void afterShow(Action then) override;
    void afterCheers(Action then);  // when no card celebrates

    // The course of a round.
    Sequence animateRoomIn();
    Sequence animateBingoStreakRewards();
    void animateReadyGo(Action onReadyGoDone);
    void animateBallCalled(const BingoBallCaller::Ball& ball);
    void updateBingoSteakCount();
    void setSecondPageVisibility(bool visible);

    // Its end. By either way the callback comes once, when the game is over and any offer of more daubs has gone.
    Sequence postGameAnimation(Action callback = {});
    void setPostGameCallBack(Action callback);
    Sequence convertCardToInk();  // empty from the second time on
    void clearAtOnce();           // whatever still moves

    // For the offer of more daubs, which takes the room over.
    void handOverToOffer() { _handedOver = true; }
    bool handedOver() const { return _handedOver; }
    void setButtonNonInteractive();  // nobody leaves now; he may still daub and use what is charged
    Sequence repositionCardsForAdditionalDaubs(Action callback = {});
    Sequence setCallMoreDim();
    Sequence resetCardAreaToDefaultPosition();
    void continueAfterAddtionalDaubsUsed();

    // Making room for whatever follows a round.
    Sequence animateCardstoCenter();
    Sequence animateCardstoLeft();
    Sequence animateCardsOffScreen();
    Sequence repositionCardHolder(Action callback = {});
    Sequence disappearSides(double duration, bool disable);
    Sequence disappearLeft(double duration, bool disable);
    Sequence disappearRight(double duration, bool disable, Action callback = {});
    Sequence bringSidesIn(double duration);
    void animateSICCounterOut();

    void tapLeave();
    bool leavingPutsLampsOut() const;
    void processInput() override;

protected:
    void onStarted() override;

private:
    void closePanels();
    void followRound();
    void setUpContent();
    void announceLastCalls();
    bool isPaged() const;
    bool showsCollection() const;
    Sequence sendAway(Object* panel, float way, double duration, bool disable);
    void repositionCards();
    Sequence showGameOverText();
    Sequence animateProgress();
    void releasePostGame();
    void runPostGameCallback();
    void leaveConfirm();
    static void handleQuit(const Text& playAgain);  // the key of a dialog for the lobby, or empty
    static void transitionQuit(const Text& playAgain);

    // Authored: the areas.
    Ref<Object> _left, _right, _middle, _top;
    Ref<Image> _background;
    Ref<CanvasGroup> _cardsCanvas, _callMoreCanvas;
    Ref<Object> _cardAreaRect, _cardCallMoreArea, _cardCallDefaultArea;
    Ref<Object> _waitingForPlayers, _gameOverText, _gameOverWords, _lampsOutWords, _loadingText;
    Ref<Label> _itemsCollectedText;

    // Authored: what stands in them.
    Ref<BingoCardPlacer> _bingoCardPlacer;
    Ref<BingoBallDisplay> _ballCallDisplay;
    Ref<ParticleTrailCreator> _trailCreator;
    Ref<SharedCurrencyCounter> _sicCurrencyCounter, _sicCurrencyCounterPostGame;
    Ref<Object> _sicAnimTarget, _itemsOrigin, _bingoStreakBingoCountParent;
    Ref<SkeletonAnimationController> _animationController;
    Ref<SharedBingoCounter> _streakCounter;
    Ref<SharedStreakBlastRewardsIntro> _streakBlastIntro;
    Ref<Button> _leaveButton;
    Ref<GradingOverlay> _devArea;

    // Authored: words, sounds and times.
    TextLocalized _leaveBingoText, _leaveBingoTextStreak;
    Text _readySfxBundle, _goSfxBundle, _bingoSfxBundle, _ballCallSfxBundle;
    Text _gameOverInSfx, _gameOverOutSfx, _lastCallsSfx, _lastCallsMusic;
    AnimationEase _gameOverTextIntroEase = AnimationEase::EaseOutElasticSoft;
    double _gameOverTextIntroDuration = 0.5, _gameOverTextIntroRotateDuration = 0.5;
    float _middleAreaScalePostGame = 0.85f, _middleAreaScalePostGame2Card = 0.8f;
    double _repositionDuration = 0.5, _cardScaleDownDuration = 1;
    AnimationEase _easeIn = AnimationEase::EaseIn1, _easeInOutElastic = AnimationEase::EaseInOutElastic1;
    bool _showCollectionAfterGame = false, _animateCardsOfAfterGame = true;
    bool _premiumMilestoneRoom = false, _storyRoom = false;
    Text _backgroundPath, _eventMusic;

    Ref<ActiveCards> _activeCards;
    Ref<BingoInformation> _bingoInfo;
    Ref<ModalConfirm1> _leaveBingoDialog;
    Action _postGameCallback;
    Sequence _clearing;  // of the room, as the game is over
    bool _canUseBackButton = false, _cardsAnimatedOut = false, _handedOver = false, _lastCalls = false;
    int32_t _streakId = 0;  // that the round began in; the next week's lamps are not at stake
    int32_t _itemsCollected = 0, _boostLevel = 1;
    float _leftWidth = 0;
    float _outOfSight = 1080;  // panels go and come by the same way, though he may turn his screen in between
};

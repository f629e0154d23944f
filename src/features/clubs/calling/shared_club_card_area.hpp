#pragma once

#include <memory>

#include "common/audio/clip_field.hpp"
#include "common/localization/text_localized.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "engine/motion/sequence.hpp"
#include "features/clubs/card/bingo_club_card.hpp"
#include "features/clubs/card/shared_bingo_card_club.hpp"
#include "framework/states/mono_state_machine.hpp"

class AdPlacement;
class AnimationSequenceSkeleton;
class AnimButton;
class Button;
class CanvasGroup;
class Image;
class Label;
class MLDisplay;
class ModalClubView;
class ServerRequest;
class SharedClubCompletionArea;
class SharedClubViewAnimations;

// The club's card in the hub, and all that one does with it: call balls, one, several or on and on; see what others
// have called; and claim a keepsake when the card is full.
class SharedClubCardArea : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static void StopAutoCall();                // every dialog that opens does it
    static void InteractButtons(bool active);  // those that call and refresh

    // Between the two the hub must stay open.
    Event<> clubBingoBegin, clubBingoEnd;

    void init(const ServerRequest& reply);  // to "ClubCollection"
    void setupCard();                       // deals it afresh from the player's rows
    void showHits();                        // daubs what was called since, and says nothing to the server
    bool bingoReady() const;                // his card is full, and nobody calls until he has said so

    // Bound in the template.
    void onDown() {}
    void onUp();
    void onClick();
    void onHold();
    void tapCallBall();
    void tapAutoCallBall();
    void tapIncreaseCallValue() { stepCallValue(1); }
    void tapDecreaseCallValues() { stepCallValue(-1); }
    void tapStopAutoBall();
    void tapRefresh();
    void tapHelpCard();
    void tapBingo();
    void tapGetMore();
    void onAdViewed(const Value& payout);  // a boxed expression

    class ParentState;
    class StateCallParent;
    class StateCall;
    class StateCalling;
    class StateRefreshing;
    class StateNoBalls;
    class StateBingo;
    class StateProcessingBingo;

    struct CardCellRadius {
        std::vector<Ref<ActiveClubCardCell>> cells;
    };

private:
    void onCreated() override;
    void onStarted() override;
    void onDestroyed() override;
    void determineState();
    void stopAutoCall();
    void playerChanged();

    int32_t scheduleId() const;
    int32_t clubBalls() const { return _clubBalls->getInt("amount"); }
    bool hasBalls() const { return clubBalls() > 0; }

    // Calling.
    void stepCallValue(int by);
    void setCallValue(bool setFromPlayerPrefs);
    Text callValue() const;
    bool isMaxCallSet() const { return callValue() == "MAX"; }
    int32_t chosenAmount() const;  // -1 for all that he has
    int32_t getCurrentBetAmount() const;
    void trySingleCall();
    void callWithBetAmount();
    void callMax();
    void callBulk();
    void cannotPay(const TabulonMLPtr& cost);
    void transitionToCallingState();
    void setCallBallButtons();
    void resetCallBallButtons();
    void popCallButton();
    void afterMaxCall(const ServerRequest& reply);
    void afterCall();
    void callDone();
    void updateScore(const ServerRequest& reply);
    void countBalls();
    void block(bool dimmed);
    void unblock();

    // What happened while the player was away.
    void tryPopNews();
    void popNews();
    void checkBallCalls();
    void refreshClubBalls();
    void replay(bool atOnce);

    // The full card.
    void startBingo();
    void calledBingo(const ServerRequest& reply);
    void endBingo();
    void rewardSequence(int32_t item);
    void sweepDaubs(Sequence& sequence);
    void flyReward(Sequence& sequence, size_t slot);
    void resetAnimation();

    // Authored.
    Ref<Object> _animationBlocker;
    Ref<CanvasGroup> _animationBlockerDim;
    Ref<SharedBingoCardClub> _clubBingoCard;
    Ref<Object> _cardArt;  // in place of the card until it is dealt, or none
    Ref<SharedClubViewAnimations> _clubViewAnimations;
    Ref<ModalClubView> _modalClubView;
    Ref<SharedClubCompletionArea> _completionArea;
    Ref<AnimButton> _callABallButton, _callAutoButton, _callAndHoldButton, _stopButton, _plusButton, _minusButton;
    Ref<AnimButton> _buttonRefresh;
    Ref<Button> _buttonClose;  // of the hub
    Ref<Object> _callButtonTransform, _holdAutoTextObject, _stateCallingTransform;
    double _buttonScaleUpDuration = 0.2, _buttonScaleDownDuration = 0.1;
    float _buttonScaleUpAmount = 1.2f, _buttonScaleDownAmount = 0.85f;
    TextLocalized _textClubCardHelp, _maxCallConfirm, _betValueStringLocalized;
    Ref<Label> _currentCallValueText, _clubScorevalue, _clubRankValue;
    Ref<MLDisplay> _adMLDisplay;
    SoundClipPtr _buttonPress, _bingoCompleteSfx, _boardSwapSfx;

    Ref<AnimationSequenceSkeleton> _chargeAnimation;
    Text _chargeClip{"intro"};
    std::vector<CardCellRadius> _cellRadius;  // the card's rings, the first to go first
    Ref<Object> _suckCenter;
    double _suckBingoRadiusInterval = 0.25, _suckBingoRadiusDuration = 0.5, _chargeInsertPoint = 0.5;
    Ref<Object> _greatJobTransform;
    Ref<CanvasGroup> _greatJobCanvasGroup;
    double _textScaleUpDuration = 0.8, _textFadeOutDuration = 0.3;
    Ref<Object> _rewardTransform, _rewardStartTransform;
    Ref<Image> _rewardImage;
    double _rewardScaleUpDuration = 1, _rewardSequenceInsertPoint = 0.5, _rewardTweenDuration = 0.5;
    std::vector<Ref<Object>> _itemSlots;  // of the collection, in the items' order
    float _rewardTweenScaleDown = 0.5f;

    std::vector<Value> _callValues;
    int _currentCallValue = 0;
    TabulonMLPtr _callReq;
    TabulonRowPtr _clubBalls;
    std::shared_ptr<const ServerRequest> _r;
    std::shared_ptr<BingoClubCard> _card;
    Ref<AdPlacement> _ap;
    int32_t _clubBallAmountBefore = 0;
    bool _isBulkEnabled = false, _isMaxCallModalMade = false, _autoCallBall = false;
    bool _calling = false;  // a call is on its way, or being shown
    bool _claimingBingo = false;
    bool _replaying = false;  // what others have called
};

template <>
struct ConvertType<SharedClubCardArea::CardCellRadius> : ConvertStruct<SharedClubCardArea::CardCellRadius> {};

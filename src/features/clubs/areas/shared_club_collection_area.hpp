#pragma once

#include <memory>

#include "common/audio/clip_field.hpp"
#include "common/localization/text_localized.hpp"
#include "data/types/type_row.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/states/mono_state_machine.hpp"

class Button;
class ModalClubView;
class MonoModal;
class ServerRequest;
class User;

// The week's keepsakes: what the player has of each, and how long they can be collected. He gives one away by a tap,
// asks the club for one that he lacks, and turns in a set when he has one of each. Below it stands the club's place in
// the week's contest.
class SharedClubCollectionArea : public MonoStateMachine {
    REGISTERED_CLASS
public:
    void init(ModalClubView& hub, const ServerRequest& reply);  // to "ClubCollection"
    void itemsUpdated();                                        // shows what the player has now
    void disableCollectionTitle();                              // something else stands there

    Value collection() const;
    TypeRowPtr type() const;  // of "club_collections"
    int32_t scheduleId() const { return number("id"); }
    int32_t startTime() const { return number("start_time"); }
    int32_t endTime() const { return number("end_time"); }
    std::vector<TypeRowPtr> items() const;  // one for each slot
    int32_t amountOf(const TypeRow& item) const;
    bool hasAllCollectionItems() const;
    // Whether one more will be left over: the week is nearly out, and it would not complete the set.
    bool keepsakeComesTooLate() const;

    void tapSlot(int32_t index);  // from 1
    void tapTurnIn();
    void tapClubVsClub();

    void startLoopingBoxAnim();
    void killLoopingBoxAnim();

    class ParentState;
    class StateTime;
    class StateClaim;
    class StateProcessing;

private:
    int32_t number(std::string_view key) const { return static_cast<int32_t>(collection()[key].integer()); }
    void onDestroyed() override;
    void followKeepsakes();
    void followClub();
    void updateStanding();
    void updateDisplay();
    static void showAmount(Object& slot, int32_t amount);
    void determineState();
    void showStanding(const Value& rankInfo);
    void showTime();

    void missingItemConfirmYes(const TypeRow& what);
    void selectFriend(const TypeRowPtr& what, int32_t count);
    void confirmSendItem(const TypeRowPtr& what, User& who);

    void flyToChest(size_t slot, double at);
    void tradeIn(double landed);
    void afterTradeIn(const ServerRequest& reply);
    void allDone(bool completed);
    void allowTaps(bool allowed);

    // Authored.
    std::vector<Ref<Button>> _collectionItemSlots;  // each holds "picture" and "amount"
    Ref<Label> _clubScorevalue, _clubRankValue, _timeLeft, _collectionAreaTitle;
    Ref<Object> _buttonTurnIn;  // where the keepsakes go
    Ref<Object> _anchor;        // holds them on their way
    TextLocalized _giftCollectionConfirm, _missingCollectionItem, _askForItem, _noResponseForItem;
    double _durationTurnIn = 0.5, _turnInInterval = 1, _turnInDelay = 0.4;
    float _glowScale = 1.1f;
    double _glowScaleDuration = 0.75;
    SoundClipPtr _turnInAudio;
    Ref<Object> _parentTransform, _glowTransform, _parentClubPayoutTransform, _glowClubPayoutTransform;  // two chests

    Ref<ModalClubView> _modalClubView;
    Ref<MonoModal> _question;                            // about a keepsake of this week: to whom, and whether really
    std::shared_ptr<const ServerRequest> _r, _tradedIn;  // the second until the keepsakes have landed
    ScopedConnection _following, _clubScores, _bingoBegins, _bingoEnds;
    std::vector<Value> _shownPictures;  // by slot
    Sequence _glowing;
    Action _stopWaiting;         // for what the keepsakes bring
    bool _bingoIsShown = false;  // its keepsake has yet to land
};

#pragma once

#include "base/life/event.hpp"

class BingoCard;
class Object;

// All that the round asks of those who show it. Views follow the round through its events; these few calls go the other
// way. Each of them may be absent: the round then plays just the same, with nothing to see.

// One cell of the player's cards. It makes itself known with BingoCardCell::setActiveCell.
class ICellView {
public:
    virtual ~ICellView() = default;
    virtual void setCellAsBlocking() = 0;  // its daub would be a bingo
    virtual void killBlockingAnimation() = 0;
    virtual void disableHighlight() = 0;
    virtual void popitemReadyAnimation() = 0;
    virtual void startBingoReadyLoop() = 0;
    virtual void pauseBingoReadyLoop() = 0;
};

// One card: a component on top of the pooled template that the room's "card_path" names.
class ICardView {
public:
    enum class Header { Visible, Hidden };
    virtual ~ICardView() = default;
    virtual void make(BingoCard& card, Header header, int index) = 0;
    virtual void popSequence() = 0;
    virtual void dispose() = 0;
};

// A prize on a cell: what the registered function `Make(CardItem*)` of the item's "prefab" class gives back.
class IPrizeView {
public:
    virtual ~IPrizeView() = default;
    virtual void animateSingleUseClaimed() = 0;  // another cell of its kind was daubed
};

// The room's dialog.
class IRoomView {
public:
    virtual ~IRoomView() = default;
    virtual Object* cardHolder() = 0;
    virtual void addCard(ICardView& card) = 0;  // it hangs under the holder by now
    // The balls have run out, and the player may buy daubs. The round ends when the offer calls back.
    virtual void offerAdditionalDaubs(Action afterComplete) = 0;
    virtual void afterShow(Action then) = 0;  // when there is nothing more to see of the round
};

// A dialog that belongs to the round itself, such as an offer or a lesson: the round does not wait for it.
class IRoundDialog {
public:
    virtual ~IRoundDialog() = default;
};

// On the bingo screen: what happens between the dealing of the cards and the first ball.
class IPregameView {
public:
    virtual ~IPregameView() = default;
    Event<> onPregameComplete;
};

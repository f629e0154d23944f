#pragma once

#include "bingo/player/bingo_player.hpp"
#include "bingo/room/bingo_room_settings.hpp"
#include "common/rules/bingo_round.hpp"
#include "engine/scene/component.hpp"

class MonoModal;
class SharedBingoCard;

// The local player's side of a round, on the bingo screen: his tally, his cards and their views. It deals the cards
// when both their number and the room's dialog are there, daubs for a player who plays automatically, and does for the
// room's dialogs what concerns all cards at once. A cell's view is its `activeCell`.
class ActiveCards : public Component, public IBingoRound {
    REGISTERED_CLASS
public:
    using Cells = BingoCard::Cells;
    ~ActiveCards() override;

    Event<> onCardsCreated;

    BingoPlayer& player() const { return *_player; }
    const std::vector<BingoCard*>& bingoCards() const { return _bingoCards; }
    bool allBingoed() const;  // every card is full
    bool hasFullBlackOut() const { return allBingoed(); }
    std::vector<CardItemPtr> getRemainingItems() const;  // what more daubs could still win

    // The views, in the cards' order.
    template <class View = SharedBingoCard>
    std::vector<View*> cards() const {
        std::vector<View*> views;
        for (const Ref<Component>& card : _cards)
            if (auto* view = dynamic_cast<View*>(card.get())) views.push_back(view);
        return views;
    }
    template <class View = SharedBingoCard>
    View* viewOf(const BingoCard& card) const {
        auto at = static_cast<size_t>(card.cardId());
        return at < _cards.size() ? dynamic_cast<View*>(_cards[at].get()) : nullptr;
    }
    Object* cardHolder() const { return _cardHolder.get(); }
    Object* getCardCell() const;  // the view of the last ball's cell, for a tutorial to point at; or none
    void returnCardsToPool() override;

    // Daubs that are bought when the balls have run out.
    void chooseAdditionalDaubs();
    const Cells& getSelectedDaubs() const { return _additionalDaubsChosenCache; }
    void applyAdditionalDaubs();

    // On the views of all cells.
    void playItemReadyAnimation() { eachCellView(&ICellView::popitemReadyAnimation); }
    void startLoopingBingoCells() { eachCellView(&ICellView::startBingoReadyLoop); }
    void killLoopingBingoCells() { eachCellView(&ICellView::pauseBingoReadyLoop); }
    void killHighlightSequence() { eachCellView(&ICellView::disableHighlight); }
    void playPopAnimation();

    // For tutorials.
    bool tutorial() const { return _tutorial; }
    void setTutorialActive();
    void setTutorialInActive();
    void tutorialPowerup();
    void setPauseLB() { _pauseLB = true; }
    bool getPauseLB() const { return _pauseLB; }

    bool isRigged() const override;
    bool riggedStoryChapterBingoGame() const override;
    ScheduledOperation* liveOp() const override;

private:
    void onCreated() override;
    void handleCardCountAvailable(int32_t cardNum);
    void openRoom(const BingoRoomSettingsPtr& settings);
    void handleRoomCreated(MonoModal& modal);
    void handleBallCalled(const CalledBall& ball);
    void doFillCards();
    void show(BingoCard& card, IRoomView& room);
    void eachCellView(void (ICellView::*call)());

    Ref<BingoInformation> _bingoInformation;
    std::unique_ptr<BingoPlayer> _player;
    std::vector<BingoCard*> _bingoCards;
    std::vector<Ref<Component>> _cards;
    Ref<MonoModal> _modal;
    Ref<Object> _cardHolder;
    int32_t _cardNum = 0;
    bool _tutorial = false, _pauseLB = false;
    Cells _additionalDaubsChosenCache;
};

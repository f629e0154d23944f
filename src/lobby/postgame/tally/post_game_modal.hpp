#pragma once

#include "bingo/card/card_item.hpp"
#include "bingo/room/bingo_room_settings.hpp"
#include "framework/dialogs/mono_modal.hpp"

class Button;
class Image;
class PolishingTextTween;

// A round's results on one sheet, for a room that has no steps after its rounds: XP, bingos and daubs count up, the
// winnings are shown, and its buttons lead to the lobby or into the next round. It pays nothing.
class PostGameModal : public MonoModal {
    REGISTERED_CLASS
public:
    class StateClaimPuzzle : public MonoState {};
    class StateClaimCollection : public MonoState {};
    class StateWatchAd : public MonoState {};

    // What the round has brought; whoever opens the dialog fills it in.
    struct Winnings {
        List wonFromChest = {};  // tokens of a payout
        int32_t clubBallsCount = 0, bonusGamesCount = 0, puzzlePieceCount = 0, pinkTicketsWon = 0;
        int32_t xpDelta = 0, cardCount = 0;
        std::vector<CardItemPtr> cardItems = {};
    };
    Winnings winnings;

    virtual void initialize();  // which buttons there are
    void setupStats(Action setUpCallback = {});
    void fillWonPowerups();
    void setCardImg();
    void checkforPuzzleOrCollection();
    int32_t collectionEventId() const { return _collectionEventId; }  // whose collection can be claimed

    void setButtonvisibility(bool on);
    void setCanvasGroup(float value);
    void disableButtons();

    void processInput() override { tapLeave(); }
    void tapLeave();
    void tapClaimPuzzle();  // in the lobby
    virtual void tapNextRound();
    void tapFourCards();

    static void goToLobby();
    void goToLobby(Action inLobby);  // once
    static void goToProgressionLobby();

protected:
    bool mayPlayAgain() const;

    // Authored.
    Ref<CanvasGroup> _buttonsArea;
    Ref<Object> _powerupsHolder, _claimer;
    Ref<Image> _cardImage;
    Ref<PolishingTextTween> _xpTween, _bingosAmountText, _spotsMarked;
    Ref<Button> _leave, _playAgainButton, _tryFour;

    BingoRoomSettingsPtr _bingoRoom;  // none outside a round

private:
    bool _goToLobbyLocked = false;
    int32_t _collectionEventId = 0;
};

// The same in a story, whose next round begins with the choice of light and cards.
class ModalProgressionPostGame : public PostGameModal {
    REGISTERED_CLASS
public:
    static ModalProgressionPostGame* Make(Winnings winnings = {});
    static void closeOpen() { CloseModalsOfType<ModalProgressionPostGame>(); }

    void initialize() override;
    void tapNextRound() override;
    void openSalesPack(int32_t id);
};

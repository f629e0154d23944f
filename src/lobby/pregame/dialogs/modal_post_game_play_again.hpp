#pragma once

#include "common/game/per_player.hpp"
#include "engine/template/template.hpp"
#include "framework/core/ticking_timer.hpp"
#include "lobby/postgame/queue/modal_post_game_step.hpp"

class BingoRoomSettings;
class ChickletPreGame;
class Label;
class MonoTray2;
class Quips;
class SharedAutoPlayToggle;

// The end of a round: once more on as many cards, in the same room or by the next brighter light; or to the choice of
// cards; or back to the lobby. It needs nothing but the bingo screen on which the round was played.
class ModalPostGamePlayAgain : public ModalPostGameStep {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalPostGamePlayAgain> initialization = {}, const Text& prefabKey = "modal_play_again");

    void make() override;
    void doSkip(Action) override {}  // it waits for the player's choice
    void tapChangeCards();
    void leave();

protected:
    virtual bool isOver() const;  // nothing to offer: it leaves at once
    virtual std::vector<TypeRowPtr> roomsToOffer();
    virtual void initPregameChicklet(ChickletPreGame& chicklet, const TypeRowPtr& room);
    static TypeRowPtr lastRoom();

private:
    void showRooms();
    void followEvent();
    Text choiceOfCardsKey() const;

    // Authored.
    Ref<MonoTray2> _roomTray2;
    std::vector<TemplateRef> _boostChicklets;  // by light
    float _tileWidth = 344;
    Ref<SharedAutoPlayToggle> _autoPlayArea;
    Ref<Label> _cardCount;
    Ref<Object> _rays;  // stand behind the last tile
    Ref<Quips> _witch;  // has a word to say about the round

    std::shared_ptr<BingoRoomSettings> _played;
    int32_t _lastCardCount = 0;
    TickingTimer _eventEnd;
};

// The same in a story, with one room only. When the requirement of its row's "chapter_node" is met, the story has moved
// on, and it leaves for the lobby.
class ModalPostGamePlayAgainProgression : public ModalPostGamePlayAgain {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalPostGamePlayAgainProgression> initialization, const Text& prefabKey);

    // The next of these dialogs offers this light in place of the last one.
    static void forceNextRoom(int32_t cardBoostLevel);
    static inline const PerPlayer<int32_t> forcedRoomNext;

private:
    bool isOver() const override;
    std::vector<TypeRowPtr> roomsToOffer() override;
};

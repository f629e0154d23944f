#pragma once

#include <optional>

#include "server/commands/round/happenings.hpp"

struct CommandCall;

// How many prizes of each kind: that lie on the cards, or that the player says he has daubed.
struct Prizes {
    int32_t inkDrops = 0, eventItems = 0, chests = 0, bonusGames = 0, clubBalls = 0, puzzlePieces = 0;
    int32_t bonusCells = 0, instantWins = 0, doublePoints = 0, doublePayouts = 0;

    static constexpr int32_t inkDropId = 1, eventItemId = 2;  // in "lo_item_generation"
    int32_t* item(int64_t id);                                // none for any other
    int32_t* ofKind(int32_t prize);  // by its row of "cell_prizes"; none for one that is not counted
    int64_t total() const;
    // Takes away what is more than these of a kind, or than so many of all. False when anything was.
    bool keepTo(const Prizes& laid, int64_t most);
};

// The round that a player has paid for and not ended: what the server has dealt, and what the checkpoints have told.
// The cards and the balls are the device's own, so a report can only be held against what was possible.
struct OpenRound {
    static constexpr int32_t cellsOnACard = 24;  // without the middle
    static constexpr int32_t patterns = 13;      // lines, and the corners

    static std::optional<OpenRound> of(CommandCall& call);
    // Refuses when there is none that this device may touch.
    static OpenRound need(CommandCall& call, int code = 0);
    // Not one that has begun on another device since: whoever is left behind there knows nothing of it.
    bool mayBeTouched(const CommandCall& call) const;
    void store(CommandCall& call) const;
    void close(CommandCall& call, bool usesUpGlasses) const;

    int32_t mostBingosOnACard() const;
    int64_t mostPoints(int64_t daubed, int64_t claimed, int64_t fullCards) const;  // before the bonus and the doubling
    int32_t perfectBonus() const;
    int32_t mostDaubs(CommandCall& call) const;   // by now, on all cards
    int32_t leastBalls(CommandCall& call) const;  // that so many daubs need
    Value priceOfDaubs() const;                   // of a shot of extra ones, by those that he has had
    // How much of it was over at the last checkpoint, from 0 to 1: by the balls alone; and by the balls or, if they say
    // more, by the prizes or the bingos.
    double ballsPlayed() const;
    double played() const;
    int32_t doubling() const { return found.doublePayouts > 0 ? 2 : 1; }  // of most that he finds

    RoundPlace place;
    int32_t number = 0;             // of the player's rounds
    int64_t session = 0;            // that has begun it
    int32_t balls = 0, called = 0;  // the most that it calls, and those that were called by the last checkpoint
    int32_t began = 0, dealt = 0;   // when the device has asked for it, and when that has arrived
    Prizes laid, found;
    CardDeeds deeds;
    int32_t bingos = 0, blackouts = 0, points = 0;  // points before any doubling
    int32_t sureBingos = 0, easyRounds = 0;         // that it has used up
    int32_t glasses = 0;                            // 1: called numbers have glowed for him, as only his device knows
    int32_t daubs = 0;                              // by the last checkpoint, without those of the streak
    int32_t daubsBought = 0, shotsPending = 0;      // how often, and how many of these no checkpoint has told yet
    Map powerUps;                                   // uses by id

private:
    int64_t mostWithoutBalls(CommandCall& call) const;  // daubs on a card
    int32_t usualBalls() const;                         // a room that counts bingos may call all, but seldom does
};

RoundPlace placeOf(TypeRowPtr room, int32_t cards);

#pragma once

#include "data/user/user.hpp"

struct CommandCall;

// A letter as it is put into somebody's box. All but what a player has typed is a row of "message_templates", which
// each reads in his own language:
//     sendLetter(call, friend, {.sender = call.player(), .text = 19003, .gift = *ShortRule::read("power_ups/1 += 2")});
//     sendLetter(call, guest, {.sender = call.player(), .text = Letter::clubInvitation,
//                              .metadata = {{"type", "allianceInvite"}, {"alliance", club.id()}}});
struct Letter {
    static constexpr int32_t clubInvitation = 12, aroundGift = 19000;

    int64_t sender = 0;  // a player or a regular; 0 is the game itself
    int32_t text = 0;    // of "message_templates" …
    Text typed = {};     // … or a player's own words
    Map vars = {};       // for each "%name%" in the text
    Map metadata = {};
    Value gift = {};    // a payout; its reader gets it once, when he opens it
    Text reply = {};    // to these words of his
    int64_t time = 0;   // when it was sent, if not now
    int64_t until = 0;  // when it is thrown away, if not after the usual time
};
// Regulars read theirs and keep none. Whether its reader wants it is for the caller to ask.
void sendLetter(CommandCall& call, User& to, const Letter& letter);

// Whether the reader wants to hear from the writer, by what he has set and whom he has blocked. One of them is the
// player. Presents of those who are close to him and invitations, which he switches off elsewhere, are no letters.
bool takesLetters(CommandCall& call, User& reader, User& writer);

// The player's account goes. What others have given him, and he has never unpacked, comes back to them.
void returnGifts(CommandCall& call);

// Either has blocked the other.
bool areApart(User& one, User& other);

// Announced when the player has thrown a letter away, which is none of his any more.
struct LetterThrownAway {
    const TabulonRow& letter;
};

// Announced when the player has given somebody so many things.
struct GiftsGiven {
    int32_t amount;
};

#pragma once

#include "base/value/value.hpp"

// The social network where there is none. Its people are some of the regulars, whom the table "practice_friends" names.
// They send the player presents, each now and then, and whenever he has asked. The device remembers who is logged in
// and which presents have gone.
//
// The player himself is whom the number of his card names, on whatever device he writes it. The server believes it, so
// nobody can make one up or guess another's.
namespace PracticeNetwork {
Text newCard();                           // one that nobody has
Text card();                              // the last one on this device; the first time a new one
bool hasCard();                           // this device
bool takeCard(std::string_view written);  // false when no card has that number
bool isReader(std::string_view user);     // whether a card names him

Value login();                         // none when nobody is logged in
Value logIn(const List& permissions);  // with the card
void logOut();

Value get(std::string_view path);
void remove(std::string_view request);
void sent(const Map& request);  // its friends answer after a minute
Text pictureOf(std::string_view id);
}  // namespace PracticeNetwork

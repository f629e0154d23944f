#pragma once

#include <cstdint>

#include "base/life/event.hpp"

class MonoModal;
class Text;

// The way from the celebration of a new feature to the feature itself, which is in the lobby. The tutorial's row says
// where that is: "lobby_tutorial" is the key of a tutorial that shows it to the player, "leads_to" the dialog in
// "prefabs" that opens when there is no such tutorial, or none any more.
namespace FeatureLead {
void follow(int32_t tutorialId);  // leaves for the lobby, unless he is there
bool onTheWay();
void giveUp();  // he has begun another round instead

// The player would rather go there later: in this visit the lobby leads him nowhere by itself.
void putOff();
bool isPutOff();

// When the server has answered that the feature was celebrated: its lesson is closed to him until then.
void whenCelebrated(const Tracked& owner, Action call);

// By the lobby, once it is to be seen: whether the player comes for a feature, which then opens.
bool arrive();

// Whoever has found his way to a place alone needs no tutorial that leads there: one with this key, or those that lead
// to a dialog that has opened in the lobby.
void found(const Text& guide);
void found(const MonoModal& dialog);
}  // namespace FeatureLead

#pragma once

#include "base/value/value.hpp"

class Selectable;

// For each button whose tap asks the server for something that must not happen twice: it rests from the tap until the
// answer, whatever else the player touches, and also when he has left meanwhile and come back to another button for the
// same. A refusal wakes it as well. Say so once, when the button appears; where buttons stand for different things,
// name the parameters that tell them apart:
//   restWhileAsked(*_sendButton, "MessagesCompose");
//   restWhileAsked(*_claimButton, "MissionsClaim", {{"missionType", id}});
void restWhileAsked(Selectable& button, const Text& command, const Map& parameters = {});

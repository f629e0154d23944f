#pragma once

#include "common/localization/string_localized.hpp"
#include "framework/dialogs/mono_modal.hpp"

class ModalConfirm1;

// Leaving a round before its end, as each kind of room offers it.
namespace room {

bool mayLeave();
// Asks whether he really wants to; the set-up says what a yes does.
void askToLeave(const StringLocalized& message, MonoModal::Step<ModalConfirm1> setUp);
// Stops the round and tells the server; the cards stay until nobody sees them. Calls when that has answered, whatever
// it says.
void quit(Action answered = {});

}  // namespace room

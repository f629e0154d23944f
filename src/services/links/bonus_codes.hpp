#pragma once

#include "net/pipeline/server_request.hpp"

// Codes that the server redeems for rewards, mostly once for each player.
namespace Helpers {
// Shows the player what he got, or why not. Calls back once, when he has seen it or it has gone.
void ApplyBonusCode(const Text& code, ServerRequest::Callback callback = {});
}  // namespace Helpers

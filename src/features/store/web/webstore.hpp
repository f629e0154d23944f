#pragma once

#include "net/pipeline/server_request.hpp"

// The shop on the web, outside the game: whether this player has one, the way there, and fetching what he has bought.
namespace Webstore {
bool webstoreEnabled();
bool mayHaveOrders();  // also when it has been closed since
bool usesDevStore();
int32_t nextGiftTime();
bool giftIsReady();

// Opens nothing but an address of the web.
void openStore(const Text& landingPage);

// The reply has "paid" when something has just been delivered.
void CheckForPurchase(ServerRequest::Callback callback);
// Shows that, or else says that there was nothing. The action follows, once.
void CheckForPurchase(Action afterMIR, bool skipMessage);
}  // namespace Webstore

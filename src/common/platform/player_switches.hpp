#pragma once

#include "common/settings/config.hpp"

// The connection, and what the player has allowed. Without anybody signed in nothing is, and the connection is perfect.
namespace Helpers {
bool ConnectionAvailable();  // somebody is signed in
bool InternetAvailable();
// For developers who want to see the game on a bad line.
Config::Reliability ConnectionReliability();
bool DevChat();
bool DevMode();

bool AcceptedTerms();
bool RequiresPrompt();       // the law where the device is wants to know about advertising
bool AdvertisingDisabled();  // that fits the player
}  // namespace Helpers

#pragma once

#include "base/life/event.hpp"
#include "base/value/text.hpp"

class User;

// How the player has set up his rounds, and what must be there before a room or another full-screen dialog opens.
namespace Helpers {
// Columns of a player's personal row.
inline constexpr const char *FourCardLayoutSetting = "fourCardOn", *PersonalBanProfileFlag = "ban_profile_pic";

bool FourCardLayoutUnset();            // he has not chosen yet
bool is4CardLayoutSet();               // who buys four cards sees four, unless he has chosen pages
bool isUserProfileBanned(User* user);  // his picture is not shown

// Fetches the content packs that the dialog's row in "prefabs" asks for, behind a loading screen that the player
// may close: then nobody is called.
void LoadFullScreenBundles(const Text& prefabKey, Action callback);
}  // namespace Helpers

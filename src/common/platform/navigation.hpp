#pragma once

#include <functional>

#include "base/value/text.hpp"

class MonoModal;
class User;

// Ways that lead the player somewhere else: to the lobby, into a dialog, to a web page, out of the game.
namespace Helpers {
void leave();          // the round, for his lobby
void reloadContext();  // opens his lobby

void OpenModal(const Text& prefabKey);

// Only addresses of the web, of mail and of the stores: others are logged, and nothing opens.
void OpenUrl(std::string_view url);
bool MayOpenUrl(std::string_view url);
void OpenAppStore();
void QuitGame();

// Lets him choose whom to send it to.
void NativeShare(const Text& message);
void TakeSSAndShare();  // the screen as it is now

Text FacebookProfilePic(const Text& facebookUserId);
Text imageURL(User* user);  // there is always one
}  // namespace Helpers

#pragma once

// On which of its few screens the game is.
namespace Game {
bool atWelcome();
bool inRound();
bool inLobby();  // that with the shelf of stories, or a plain one
bool onShelf();
}  // namespace Game

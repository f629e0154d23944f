#pragma once

#include "base/life/world.hpp"
#include "framework/states/state_machine.hpp"

// Starts every bonus game, from wherever it is asked for. It waits until the lobby has nothing left to convert, lets
// the server take a star ticket and deal a game, and opens that game's dialog. Until the dialog closes the lobby's
// pop-ups hold still, and further requests are ignored.
//
// The server names the game by its "class_name": "MiniGameForest" is the dialog class ModalMiniGameForest, which
// registers a function `Make` that opens it and gives it back. Scratch cards get five texts (see ScratchCardGameBase),
// all others three:
//   static ModalMiniGameForest* Make(const Text& gameId, const Text& payout, const Text& payoutId);
class MiniGameInvoker : public StateMachine {
public:
    static constexpr const char* OutOfMiniGamesLocalizationKey = "minigame_invoker_out_of_minigames";

    static MiniGameInvoker& Singleton();
    static void PlayMiniGame() { Singleton().playMiniGame(); }
    static int32_t tickets();  // that the player has

    MiniGameInvoker();
    void playMiniGame();
    bool waiting() const;        // for the lobby
    void whenOver(Action call);  // at once, unless one is being played

    class StateIdle;
    class StateLoading;
    class StatePlaying;
};

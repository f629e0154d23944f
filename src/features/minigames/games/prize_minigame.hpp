#pragma once

#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "features/minigames/games/mono_minigame.hpp"
#include "features/minigames/games/shared_mini_game_end_title.hpp"

// Base of the bonus games in which the player earns one prize after another: how they end. What he has won is told to
// the server, shown over the screen from which he came, and then the game closes.
class PrizeMinigame : public MonoMinigame {
    REGISTERED_CLASS
public:
    using MonoMinigame::make;

protected:
    using Prizes = std::vector<int32_t>;  // rows of the game's table, in the order in which they were won

    // Those of a reply's list that are rows of this table, the game's own; ids travel as a text: "[3,5,8]".
    Prizes rowsIn(const Text& list, const char* table);

    void make(const Text& gameId);
    // Later. The time stands still while anything lies over the game, be it a question or a purchase that has come.
    void afterPause(double seconds, Action call);

    void setOver() override;
    // Before he sees it, so that neither a prize nor a loss can be undone by closing the game.
    enum class Result { GoesOn, Lost };
    void tell(const Prizes& won, Result result = Result::GoesOn, int32_t stepsInVain = 0) const;
    void celebrate(Prizes won);
    void fadeToEnd(Prizes won);

private:
    void report(const Prizes& won);
    void liftCurtain();

    // Authored.
    Ref<CanvasGroup> _contentCanvasGroup;
    Ref<Image> _transitionScreen;
    Ref<Object> _closeButton;

    Ref<SharedMiniGameEndTitle> _endTitle;
    int32_t _gameId = 0;
    const char* _table = "";
};

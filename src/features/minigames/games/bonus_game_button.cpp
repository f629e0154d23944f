#include "features/minigames/games/bonus_game_button.hpp"

#include "engine/ui/button.hpp"
#include "features/minigames/games/mini_game_invoker.hpp"
#include "framework/buttons/rest_while_asked.hpp"

const ClassInfo BonusGameButton::info("BonusGameButton", &FeatureStateController::info, makes<BonusGameButton>(), {},
                                      {method("tapPlayBonus", &BonusGameButton::tapPlayBonus)});

void BonusGameButton::onStarted() {
    FeatureStateController::onStarted();
    restWhileAsked(*_button, "BingoGameReimburse");  // the ticket of a game that he has left is on its way back
    MiniGameInvoker& games = MiniGameInvoker::Singleton();
    games.onStateChanged.add(this, [this, &games](StateMachine::State*, StateMachine::State*) {
        determineState();
        _button->setInteractable(!games.waiting());
    });
}

void BonusGameButton::tapPlayBonus() {
    if (isFeatureUnlocked()) MiniGameInvoker::PlayMiniGame();
}

#include "bingo/flow/abandon.hpp"

#include "bingo/player/active_cards.hpp"
#include "data/user/user.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/screens/context.hpp"

void bingo::abandonRound() {
    if (auto* cards = Context::Get<ActiveCards>()) cards->returnCardsToPool();
    Game::loadContext(User::getLobbyContext(), apologize);
}

#include <set>

#include "base/time/random.hpp"
#include "engine/scene/scene.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/minigames/forest/chicklet_forest_reward.hpp"
#include "features/minigames/forest/modal_mini_game_forest.hpp"
#include "features/minigames/games/mono_minigame.hpp"
#include "features/minigames/memory/modal_mini_game_memory_v2.hpp"
#include "features/minigames/memory/shared_minigame_memory_card.hpp"
#include "features/minigames/potion/modal_mini_game_potionv2.hpp"
#include "tests/journeys/daily/daily_player.hpp"

// He plays as well as one does: he remembers what he has seen, guesses the postman's way, and now and then takes a
// wrong bottle.
void DailyPlayer::finishBonusGame(MonoMinigame& game) {
    Ref<MonoMinigame> played(&game);
    run(1);
    if (dynamic_cast<ModalMiniGameMemoryV2*>(&game))
        findPairs();
    else if (dynamic_cast<ModalMiniGameForest*>(&game))
        followThePostman();
    else if (dynamic_cast<ModalMiniGamePotionv2*>(&game))
        brewPotions();
    else
        robot.tap("scratchAll", 5);
    robot.waitFor([&] { return !played || dialog<ModalItemsReceived>(); }, 20);
}

void DailyPlayer::findPairs() {
    using Card = SharedMinigameMemoryCard;
    auto faceDown = [&] {
        std::vector<Card*> cards = Scene::current().findComponents<Card>();
        std::erase_if(cards, [](Card* card) { return card->stateName() != "StateFaceDown"; });
        return cards;
    };
    robot.waitFor([&] { return faceDown().size() == 8; });
    run(1.5);
    std::set<Card*> seen;
    auto turn = [&](Card* card) {
        seen.insert(card);
        robot.tapAt(card->object().worldPosition());
        run(0.5);
    };
    auto unseen = [&](Card* other) -> Card* {
        for (Card* card : faceDown())
            if (card != other && !seen.contains(card)) return card;
        return nullptr;
    };
    auto twinOf = [&](Card* card) -> Card* {
        for (Card* other : seen)
            if (other != card && other->cardNum() == card->cardNum()) return other;
        return nullptr;
    };
    while (dialog<ModalMiniGameMemoryV2>() && !faceDown().empty()) {
        // Two that he knows already, or a new one with its twin if he has seen that.
        Card* first = nullptr;
        for (Card* card : faceDown())
            if (seen.contains(card) && twinOf(card)) first = card;
        if (!first) first = unseen(nullptr);
        if (!first) break;
        turn(first);
        Card* second = twinOf(first) ? twinOf(first) : unseen(first);
        if (!second) break;
        turn(second);
        run(1.6);
    }
}

void DailyPlayer::followThePostman() {
    tapText("button_play");
    for (const char* tier : {"near", "middle", "far"}) {
        run(5);
        auto* game = dialog<ModalMiniGameForest>();
        if (!game) return;
        auto cards = game->object().child("content/way")->child(tier)->getAllBelow<ChickletForestReward>();
        size_t guess = static_cast<size_t>(Random::current().integer(0, std::ssize(cards)));
        robot.tapAt(cards[guess]->object().worldPosition());
    }
}

void DailyPlayer::brewPotions() {
    constexpr double takesAWrongOne = 3;  // percent
    tapText("button_play");
    auto* bottles = dialog<ModalMiniGamePotionv2>()->object().child("content/middle");
    auto gone = [&]() -> std::string {
        for (const char* name : {"red", "purple", "green", "yellow", "blue"})
            if (bottles->child(name)->child(std::string(name) + "Glass")->scale().x < 0.1f) return name;
        return {};
    };
    for (size_t potions : {3, 5, 8}) {
        std::vector<std::string> order;
        if (!robot.waitFor([&] { return !dialog<ModalMiniGamePotionv2>() || shows("potion_watch"); }, 20)) return;
        while (order.size() < potions && dialog<ModalMiniGamePotionv2>() &&
               robot.waitFor([&] { return !gone().empty(); })) {
            order.push_back(gone());
            robot.waitFor([&] { return gone().empty(); });
        }
        robot.waitFor([&] { return shows("potion_repeat"); });
        robot.waitFor([&] { return !shows("potion_repeat"); });
        run(0.1);
        for (const std::string& potion : order) {
            if (!dialog<ModalMiniGamePotionv2>()) return;
            bool wrong = Random::current().percent(takesAWrongOne);
            robot.tap(wrong ? (potion == "red" ? "blue" : "red") : potion, 1);
            run(0.2);
            if (wrong) return;
        }
    }
}

#include "common/game/session.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "engine/draw/image.hpp"
#include "features/decorating/tree/crafting_node.hpp"
#include "features/progression/chapter/shared_progression_chapter.hpp"
#include "lobby/pregame/cards/shared_card_count_selector.hpp"
#include "lobby/pregame/cards/shared_card_count_selector_v3.hpp"
#include "lobby/pregame/tiles/chicklet_pre_game.hpp"
#include "lobby/pregame/tiles/small_tiles.hpp"

namespace {
// The developer menu's panel of the tiles and cards that no dialog holds.
class PreGameSamples : public Component {
    REGISTERED_CLASS
    static constexpr int32_t chapter = 5101;

    void onStarted() override {
        constexpr int32_t candlelight = 1, moonlight = 4, sunrise = 5;
        if (!Game::Me()) return;
        TypeRowPtr room = Helpers::GetPrefabRow("room_forgetful_forest");
        _open->initialize(TypeSelect::Select("bingo_rooms", candlelight), room);
        _locked->initialize(TypeSelect::Select("bingo_rooms", sunrise), room);
        _prize->initData(TypeSelect::Select("crafting_recipes", chapter));
        Map icons;
        for (int cards = 1; cards <= 4; ++cards)
            icons.set(SharedCardIconDisplay::cardKey(cards), "pregame/cards-" + std::to_string(cards));
        _icon->init(std::make_shared<BingoRoomSettings>(candlelight, Map{{"icons", icons}}), *_selector);
        _card->initChapter(CraftingNode(chapter), true);
        _cards->updateCardCount();
        _tile->initData(TypeSelect::Select("bingo_rooms", moonlight));
        _tile->setRoomData(room);
        _tile->setCardCountSelector(_cards.get());
    }
    Sequence& restart(bool isCurrent) {
        _motion.kill();
        _card->initChapter(CraftingNode(chapter), isCurrent);
        return _motion = Sequence(this);
    }
    void restore() {
        if (Game::Me()) _card->doAnimation(restart(true), _paper.get(), {});
    }
    void unlock() {
        if (!Game::Me()) return;
        Sequence& motion = restart(false).wait(0.6);
        _card->setLocked();
        _card->doUnlockAnimation(motion);
    }

    Ref<ChickletProgressionCardBoost> _open, _locked;
    Ref<ChickletPrizeInfo> _prize;
    Ref<SharedCardCountSelector> _selector;
    Ref<SharedCardIconDisplay> _icon;
    Ref<SharedProgressionChapter> _card;
    Ref<Image> _paper;
    Ref<ChickletPreGame> _tile;
    Ref<SharedCardCountSelectorV3> _cards;
    Sequence _motion;
};
const ClassInfo PreGameSamples::info(
    "PreGameSamples", &Component::info, makes<PreGameSamples>(),
    {field("_open", &PreGameSamples::_open), field("_locked", &PreGameSamples::_locked),
     field("_prize", &PreGameSamples::_prize), field("_selector", &PreGameSamples::_selector),
     field("_icon", &PreGameSamples::_icon), field("_card", &PreGameSamples::_card),
     field("_paper", &PreGameSamples::_paper), field("_tile", &PreGameSamples::_tile),
     field("_cards", &PreGameSamples::_cards)},
    {method("restore", &PreGameSamples::restore), method("unlock", &PreGameSamples::unlock)});
}  // namespace

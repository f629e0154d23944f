#include "lobby/pregame/modal_card_choice.hpp"

#include "bingo/flow/bingo_prepare.hpp"
#include "common/rules/player_room.hpp"
#include "common/templates/templates.hpp"
#include "data/live/row.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/minigames/streak/bingo_streaks.hpp"
#include "features/minigames/streak/shared_streak_blast_display.hpp"
#include "features/store/cost/resolve_ml.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/screens/context.hpp"
#include "lobby/pregame/shared_card_count_selector_v3.hpp"
#include "net/commands/account/profile.hpp"
#include "net/pipeline/server_request.hpp"

const ClassInfo ModalCardChoice::info(
    "ModalCardChoice", &MonoModalAnimated::info, makes<ModalCardChoice>(),
    {field("_tiles", &ModalCardChoice::_tiles), field("_cost", &ModalCardChoice::_cost),
     field("_story", &ModalCardChoice::_story), field("_play", &ModalCardChoice::_play),
     field("_selector", &ModalCardChoice::_selector), field("_streak", &ModalCardChoice::_streak)},
    {method("choose", &ModalCardChoice::choose), method("tapPlay", &ModalCardChoice::tapPlay)});

namespace {
const DialogSample cardChoiceSample("modal_card_choice", ModalCardChoice::Make);
}

void ModalCardChoice::Make() {
    MonoModal::Make<ModalCardChoice>({}, "modal_card_choice");
}

void ModalCardChoice::make() {
    MonoModalAnimated::make();
    constexpr int32_t firstRoom = 1, usualCards = 2;
    _room = std::make_shared<BingoRoomSettings>(firstRoom, Value());
    _room->setPrefabsTypeRow(Helpers::GetPrefabRow("room_forgetful_forest"));
    _story->setText(_room->bingoRoomGroup()->getString("name"));
    if (Helpers::FourCardLayoutUnset()) ServerBase::SettingPersonal(Helpers::FourCardLayoutSetting, "1");
    int32_t last = Game::Me()->personal()->getInt("last_bingo_card_amount");
    choose(last > 0 ? last : usualCards);

    _streak->object().setActive(BingoStreaks::doesGameContributeToStreak(_room->boostLevel(), 0));
    if (!_streak->object().activeSelf()) return;
    _streak->initStreakBlastDisplay();
    _streak->setCardCountSelector(_selector.get());
}

void ModalCardChoice::choose(int32_t cards) {
    _selector->tapCardNum(cards);
    int32_t shown = 0;
    for (const Ref<Object>& tile : _tiles) {
        bool chosen = ++shown == _selector->cardCount();
        tile->child("chosen")->setActive(chosen);
        tween::scaleTo(tile->child("fan"), chosen ? 1.12f : 0.92f, 0.18).ease(Ease::OutBack);
    }
    _cost->show(_room->bingoRoomType()->getZML("cost_ml", static_cast<float>(_selector->cardCount())));
}

void ModalCardChoice::tapPlay() {
    TabulonMLPtr cost = _room->bingoRoomType()->getZML("cost_ml", static_cast<float>(_selector->cardCount()));
    if (!cost->canAfford()) return void(ResolveML(cost, whileAlive(this, [this] { tapPlay(); })));

    Action resume = interactabilityPause(0);
    Context::Get<BingoPrepare>()->playBingoCore(_selector->cardCount(), _room, [resume](const ServerRequest* reply) {
        if (!reply || !reply->wasSuccessful()) resume();
    });
}

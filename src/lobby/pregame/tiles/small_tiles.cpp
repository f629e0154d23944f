#include "lobby/pregame/tiles/small_tiles.hpp"

#include "base/value/convert.hpp"
#include "bingo/flow/bingo_prepare.hpp"
#include "common/base/conversions.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/text/label.hpp"
#include "features/store/cost/changed_price.hpp"
#include "features/store/cost/resolve_ml.hpp"
#include "framework/screens/context.hpp"

using Boost = ChickletProgressionCardBoost;

class Boost::ParentState : public StateOf<Boost> {};
class Boost::StateLocked : public ParentState {
    void enter() override { _m->showUnlockLevel(); }
};
class Boost::StateUnlocked : public ParentState {};

const ClassInfo ChickletPrizeInfo::info("ChickletPrizeInfo", &MonoChicklet::info, makes<ChickletPrizeInfo>(),
                                        {field("_prizeName", &ChickletPrizeInfo::_prizeName),
                                         field("_prizeDisplay", &ChickletPrizeInfo::_prizeDisplay)});
const ClassInfo Boost::info("ChickletProgressionCardBoost", &MonoChicklet::info, makes<Boost>(),
                            {field("_costMLDisplay", &Boost::_costMLDisplay),
                             field("_alwaysLocked", &Boost::_alwaysLocked), field("_unlockLevel", &Boost::_unlockLevel),
                             field("_cardAmount", &Boost::_cardAmount)},
                            {method("tapPlay", &Boost::tapPlay)});

void ChickletPrizeInfo::initData(const TypeRowPtr& prize) {
    MonoChicklet::initData(prize);
    _prizeName->setText(prize->getString("name"));
    _prizeDisplay->show(prize->getZML("payout"));
}

void Boost::initialize(TypeRowPtr bingoRoomRow, TypeRowPtr bingoTemplateRow) {
    _bingoRoomRow = std::move(bingoRoomRow);
    _bingoTemplateRow = std::move(bingoTemplateRow);
    _costML = _bingoRoomRow->getZML("cost_ml", static_cast<float>(_cardAmount));
    if (!_costML->tokens().empty()) _costMLDisplay->show(_costML);
    detectState();
}

void Boost::detectState() {
    if (!_alwaysLocked && _bingoRoomRow->getZML("req_ml")->canAfford())
        toState<StateUnlocked>();
    else
        toState<StateLocked>();
}

void Boost::showUnlockLevel() {
    for (const TabulonMLPtr& token : _bingoRoomRow->getZML("req_ml")->tokens())
        if (Convert::text(token->asArray()["column"]) == "level")
            return _unlockLevel->setText(std::to_string(Helpers::ToInt32(token->target())));
}

void Boost::tapPlay() {
    if (!state<StateUnlocked>()) return;
    if (TypeRowPtr now = tellChangedPrice(*_bingoRoomRow, "cost_ml", _cardAmount))
        return initialize(now, _bingoTemplateRow);
    if (_costML->canAfford()) return startGame();
    ResolveML(_costML, whileAlive(this, [this] { startGame(); }));
}

void Boost::startGame() {
    auto* prepare = Context::Get<BingoPrepare>();
    if (!prepare) return;
    auto room = std::make_shared<BingoRoomSettings>(_bingoRoomRow->id(), Value());  // with media, for its post-game
    room->setPrefabsTypeRow(_bingoTemplateRow);
    prepare->playBingoCore(_cardAmount, room);
}

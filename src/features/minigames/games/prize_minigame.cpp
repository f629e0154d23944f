#include "features/minigames/games/prize_minigame.hpp"

#include "base/time/clock.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "data/types/type_select.hpp"
#include "engine/motion/fade.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "net/commands/round/games.hpp"

const ClassInfo PrizeMinigame::info("PrizeMinigame", &MonoMinigame::info, nullptr,
                                    {field("_contentCanvasGroup", &PrizeMinigame::_contentCanvasGroup),
                                     field("_transitionScreen", &PrizeMinigame::_transitionScreen),
                                     field("_closeButton", &PrizeMinigame::_closeButton)});

PrizeMinigame::Prizes PrizeMinigame::rowsIn(const Text& list, const char* table) {
    _table = table;
    Prizes rows;
    Value read = Json::read(list);
    if (const List* all = read.ifList())
        for (const Value& id : *all)
            if (TypeRowPtr row = TypeSelect::Select(table, Convert::integer32(id).value_or(0)))
                rows.push_back(row->id());
    return rows;
}

void PrizeMinigame::make(const Text& gameId) {
    _gameId = Convert::integer32(gameId).value_or(0);
    MonoMinigame::make();
    tween::fadeTo(rootCanvasGroup(), 1, 0.2).from(0.f);
}

void PrizeMinigame::afterPause(double seconds, Action call) {
    nextFrame([this, seconds, call = std::move(call)] {
        double left = isOnTop() ? seconds - Clock::current().frameTime() : seconds;
        left > 0 ? afterPause(left, call) : call();
    });
}

void PrizeMinigame::setOver() {
    MonoMinigame::setOver();
    _contentCanvasGroup->setTakesTaps(false);
    _closeButton->setActive(false);
}

static std::string idsOf(const std::vector<int32_t>& prizes) {
    std::string ids;
    for (int32_t id : prizes) ids += (ids.empty() ? "" : ",") + std::to_string(id);
    return ids;
}

void PrizeMinigame::tell(const Prizes& won, Result result, int32_t stepsInVain) const {
    Server::MiniGameLog(_gameId, idsOf(won), result == Result::Lost, stepsInVain);
}

void PrizeMinigame::celebrate(Prizes won) {
    setOver();
    _endTitle = SharedMiniGameEndTitle::MakeOver(object());
    if (_endTitle) _endTitle->startSuccessSequence();
    afterSeconds(3, [this, won = std::move(won)] { fadeToEnd(won); });
}

// Behind the curtain the game vanishes, and the screen from which the player came is there again. The curtain goes when
// the prizes are there, so that the screen doesn't light up between two veils.
void PrizeMinigame::fadeToEnd(Prizes won) {
    setOver();
    _transitionScreen->object().toFront();
    _transitionScreen->object().setActive(true);
    Sequence(this).append(tween::fadeTo(_transitionScreen.get(), 1, 0.5).from(0.f)).call([this, won = std::move(won)] {
        _contentCanvasGroup->object().setActive(false);
        if (_endTitle) _endTitle->object().destroy();
        report(won);
    });
}

// It outlives the game: who has won nothing may be offered another one at once.
void PrizeMinigame::liftCurtain() {
    Object& curtain = _transitionScreen->object();
    curtain.setParent(object().parent(), Placement::KeepWorld);
    curtain.setSiblingIndex(object().siblingIndex() + 1);
    tween::fadeAway(curtain, 0.5);
}

// The screen behind the game answers only when the prizes are there.
void PrizeMinigame::report(const Prizes& won) {
    Action stopWaiting = WaitingVeil::cover(&object());
    TabulonMLPtr payout = TabulonML::Make(List());
    for (int32_t id : won) payout->merge(TypeSelect::Select(_table, id)->getZML("payout"));
    Server::MiniGameEnd(_gameId, idsOf(won), whileAlive(this, [this, stopWaiting, payout](const ServerRequest& reply) {
                            stopWaiting();
                            liftCurtain();
                            if (!reply.wasSuccessful())
                                return apologizeForReward(whileAlive(this, [this] { close(); }));
                            if (payout->tokens().empty()) return close();
                            closeAfter(ModalItemsReceived::Make(payout, {.req = &reply}));
                        }));
}

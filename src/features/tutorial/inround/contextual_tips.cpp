#include "features/tutorial/inround/contextual_tips.hpp"

#include "bingo/flow/bingo_state.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/power_up_manager.hpp"
#include "common/settings/constants_bingo.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "features/tutorial/dialog/dialog.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "room/daub/daub_highlighter.hpp"

const ClassInfo ContextualTips::info("ContextualTips", &MonoStateMachine::info, makes<ContextualTips>(), {},
                                     {method("checkDaubRewardTutorial", &ContextualTips::checkDaubRewardTutorial),
                                      method("checkPowerUpTutorial", &ContextualTips::checkPowerUpTutorial)});

namespace {
constexpr double quietAfterATip = 5;

// Before it has begun, it never comes; what is being said leaves as it does when it has been read.
void cutShort(Zolvane::Tutorial::Tutorial& tip) {
    if (tip.playingStep() < 0) return tip.giveUp();
    for (auto& step : tip.steps())
        if (auto* words = dynamic_cast<Zolvane::Tutorial::Dialog*>(step.get()); words && words->active())
            return words->skipTextStep();
}
}  // namespace

class ContextualTips::StateIdle : public StateOf<ContextualTips> {};

class ContextualTips::StateRunning : public StateOf<ContextualTips> {
    // Not in the frame of the tap that has earned the tip, which has enough to do.
    void enter() override {
        _m->nextFrame([tips = _m] { tips->doNext(); });
    }
};

void ContextualTips::onCreated() {
    MonoStateMachine::onCreated();
    toState<StateIdle>();
}

void ContextualTips::onStarted() {
    using namespace Constants::CellPrizes;
    auto* cards = object().get<ActiveCards>();
    if (!cards) return;
    BingoPlayer& player = cards->player();
    player.onPrizeDaubbed.add(this, &ContextualTips::checkDaubRewardTutorial);
    player.onGotDoubleXp.add(this, [this] { checkDaubRewardTutorial(DoublePointsId); });
    player.onGotDoublePayout.add(this, [this] { checkDaubRewardTutorial(DoublePayoutId); });
    player.powerUpManager()->onProgressChange.add(this, [this, powerUps = player.powerUpManager()](float) {
        bool waits = powerUps->canUse() && !powerUps->noInventory() && !powerUps->autoPowerupEnabled();
        int32_t waiting = waits ? powerUps->powerUp()->id() : 0;
        if (waiting == std::exchange(_waitingPowerUp, waiting)) return;
        TutorialPtr unsaid = std::exchange(_powerUpTip, nullptr);  // he has used it without
        std::erase(_actions, unsaid);
        if (unsaid && unsaid == _playing) cutShort(*unsaid);
        if (waits) checkPowerUpTutorial(waiting);
    });
    endWithRound();
}

// The offer of daubs and the results are on the same screen, and nothing that was said of the cards belongs to them.
void ContextualTips::endWithRound() {
    auto* round = object().get<BingoState>();
    if (!round) return;
    round->onOutOfBalls.add(this, [this] {
        _actions.clear();
        if (_playing) _playing->forceKill();
    });
    round->onStateChanged.add(this, [this, round](MonoState*, MonoState*) {
        if (round->afterGame()) _actions.clear();
        if (!round->playing() || Game::Me()->autoDaub()) return;
        offerTip(daubHighlighter::worn() ? "tipGlasses" : "tipNoGlasses");
    });
    round->onRoundEnded.add(this, [this](const ServerRequest&) {
        if (_playing) _playing->forceKill();
    });
}

void ContextualTips::onDestroyed() {
    if (_playing) _playing->forceKill();
    MonoStateMachine::onDestroyed();
}

void ContextualTips::checkDaubRewardTutorial(int32_t cellPrize) {
    offerTipOf(TypeSelect::Select("cell_prizes", cellPrize));
}

void ContextualTips::checkPowerUpTutorial(int32_t powerUpId) {
    if (Helpers::settingString("main_tutorial", {}) != "mainTutorial_2") return;
    if ((*Game::Me())["power_ups"]->getOrCreate(powerUpId)->getInt("used") != 0) return;
    _powerUpTip = offerTipOf(TypeSelect::Select("power_ups", powerUpId));
}

ContextualTips::TutorialPtr ContextualTips::offerTipOf(const TypeRowPtr& thing) {
    return thing && thing->hasColumn("tutorial_tip") ? offerTip(thing->getString("tutorial_tip")) : nullptr;
}

ContextualTips::TutorialPtr ContextualTips::offerTip(const Text& name) {
    auto* round = object().get<BingoState>();
    if (!state() || (round && (round->outOfBalls() || round->afterGame()))) return nullptr;
    TypeRowPtr row = Helpers::TutorialRow(name);
    if (!Helpers::TutorialAvailable(row)) return nullptr;
    TutorialPtr tip = Helpers::TutorialCreate(row->getString("asset_name"));
    if (!tip) return nullptr;
    _actions.push_back(tip);
    if (state<StateIdle>()) toState<StateRunning>();
    return tip;
}

void ContextualTips::doNext() {
    if (_actions.empty()) {
        _playing = nullptr;
        toState<StateIdle>();
        return;
    }
    _playing = std::move(_actions.front());
    _actions.pop_front();
    _playing->onTutorialStepFinished.add(this, [this] { _playing->releaseHolds(); });  // the round goes on meanwhile
    _playing->play(whileAlive(this, [this](bool success) { tutorialCallback(success); }));
}

// Also one that was refused makes room for the next.
void ContextualTips::tutorialCallback(bool success) {
    if (!success) return doNext();
    afterSeconds(quietAfterATip, [this] { doNext(); });
}

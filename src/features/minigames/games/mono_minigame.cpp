#include "features/minigames/games/mono_minigame.hpp"

#include "bingo/flow/interrupted_round.hpp"
#include "common/settings/settings.hpp"
#include "engine/draw/renderer.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/minigames/games/mini_game_invoker.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/dialogs/find_dialog.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"

const ClassInfo MonoMinigame::info("MonoMinigame", &MonoModal::info, nullptr,
                                   {field("_playAgainText", &MonoMinigame::_playAgainText),
                                    field("_exitText", &MonoMinigame::_exitText)},
                                   {method("tapClose", &MonoMinigame::tapClose)});

bool MonoMinigame::offersMore() {
    return Helpers::settingBool("quick_scratch", false);
}

void MonoMinigame::tapClose() {
    if (_isMiniGamePaused || _over || closing()) return;
    _isMiniGamePaused = true;
    // Also when the question itself is closed without an answer.
    Action goOn = whileAlive(this, [this] { _isMiniGamePaused = false; });
    Action leave = whileAlive(this, [this] { quit(); });
    ModalConfirm1::MakeParting(_exitText, leave, [goOn](ModalConfirm1& question) {
        question.initYesButtonText(StringLocalized("button_leave")).initNoButtonText(StringLocalized("button_stay"));
        question.onClose.add(goOn);
    });
}

// A game can also end while he is being asked, by what was already under way.
void MonoMinigame::setOver() {
    _over = true;
    if (_isMiniGamePaused) MonoModal::CloseModalsOfType<ModalConfirm1>();
}

// The question dissolves with the game: if it sank meanwhile, its words would show twice.
void MonoMinigame::quit() {
    Renderer::dissolve();
    if (auto* question = findDialog<ModalConfirm1>()) {
        if (question->blocker()) question->blocker()->outlive();
        question->closeNoAnimation();
    }
    close();
    Game::WaitOneFrame([] { bingo::restoreInterruptedRound([] {}); });  // when the question to him has gone, too
}

void MonoMinigame::closeAfter(ModalItemsReceived* prize) {
    if (prize && offersMore() && MiniGameInvoker::tickets() > 0) prize->leadsOn();
    afterClosing(prize, whileAlive(this, [this] { close(); }));
}

void MonoMinigame::close() {
    if (closing()) return;
    if (offersMore() && _over)
        Game::WaitOneFrame([question = _playAgainText, screen = Ref(Game::Context())]() mutable {
            int32_t left = MiniGameInvoker::tickets();
            if (!screen || left < 1) return;
            question.apply({left});
            ModalConfirm1::Make(question, [](ModalConfirm1& asked) {
                asked.initYesButtonCallback([&asked] {
                    constexpr double untilHeSeesThatHeWaits = 0.5;
                    if (asked.blocker()) asked.blocker()->outlive(untilHeSeesThatHeWaits);
                    MiniGameInvoker::PlayMiniGame();
                });
            });
        });
    MonoModal::close();
}

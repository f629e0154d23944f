#include "lobby/welcome/welcome_screen.hpp"

#include "bingo/flow/interrupted_round.hpp"
#include "common/localization/localizations.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/dev/overlay/developer_overlay_controller.hpp"
#include "framework/root/game.hpp"
#include "framework/root/game_root.hpp"
#include "lobby/pregame/modal_card_choice.hpp"
#include "lobby/queue/main_queue.hpp"

const ClassInfo WelcomeScreen::info("WelcomeScreen", &Component::info, makes<WelcomeScreen>(),
                                    {field("_titles", &WelcomeScreen::_titles)},
                                    {method("tapPlay", &WelcomeScreen::tapPlay)});

void WelcomeScreen::onStarted() {
    if (auto* overlay = DeveloperOverlayController::MakeForDeveloper(); overlay && Game::Me()->getInt("dev_stats") == 1)
        overlay->openStats();
    showTitles();
    if (Game::Me()) MainQueue::initUserAnalytics();
    bingo::restoreInterruptedRound(whileAlive(this, MainQueue::enableNotifications));
    Localizations2::OnLanguageChanged->add(this, [this](int32_t) { showTitles(); });
}

void WelcomeScreen::showTitles() {
    TypeTablePtr stories = TypeSelect::Select("bingo_room_groups");
    if (!stories) return;
    auto rows = stories->rows();
    for (size_t i = 0; i < _titles.size() && i < rows.size(); ++i)
        if (_titles[i]) _titles[i]->setText(rows[i]->getString("name"));
}

void WelcomeScreen::tapPlay() {
    Text lobby = User::getLobbyContext();
    if (lobby != Game::CurrentContext() && GameRoot::current() && GameRoot::current()->has(lobby))
        return Game::loadContext(lobby);
    ModalCardChoice::Make();
}

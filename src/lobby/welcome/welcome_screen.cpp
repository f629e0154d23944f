#include "lobby/welcome/welcome_screen.hpp"

#include "common/localization/localizations.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"

const ClassInfo WelcomeScreen::info("WelcomeScreen", &Component::info, makes<WelcomeScreen>(),
                                    {field("_titles", &WelcomeScreen::_titles)},
                                    {method("tapPlay", &WelcomeScreen::tapPlay)});

void WelcomeScreen::onStarted() {
    showTitles();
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
    Game::loadContext(User::getLobbyContext());
}

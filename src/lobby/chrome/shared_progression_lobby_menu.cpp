/*
 * Slides a menu in from the right edge and out again, and sends the player on from its tiles.
 * tapMenu and makeWay both end in slide, which moves the menu and fades its veil over the same
 * half second. Meanwhile _menuOpened is Opening in either direction, and _slidesIn tells which.
 * Doors that need no more than a template key go through open, which makes the dialog only if
 * makeWay could send the menu off; a second tap on a leaving menu thus opens nothing.
 */
#include "lobby/chrome/shared_progression_lobby_menu.hpp"

#include <algorithm>

#include "common/audio/sound_player.hpp"
#include "common/localization/string_localized.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/settings/constants.hpp"
#include "common/templates/templates.hpp"
#include "engine/layout/groups.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "features/collections/looks/modal_unlocked_collections.hpp"
#include "features/liveops/boards/dialogs/contest_buttons.hpp"
#include "features/minigames/games/bonus_game_button.hpp"
#include "features/social/giving/modal_collection_quick_send.hpp"
#include "features/social/presents/modal_facebook_gifts.hpp"
#include "features/wheel/dialog/modal_daily_spin_v2.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "services/accounts/authentications.hpp"
#include "services/alerts/alert_manager.hpp"
#include "services/support/support_manager.hpp"

using Menu = SharedProgressionLobbyMenu;

const ClassInfo Menu::info(
    "SharedProgressionLobbyMenu", &MonoStateMachine::info, makes<Menu>(),
    {field("_container", &Menu::_container), field("_veil", &Menu::_veil), field("_tiles", &Menu::_tiles),
     field("_supportAlert", &Menu::_supportAlert), field("_supportMessageCount", &Menu::_supportMessageCount),
     field("_rect", &Menu::_rect), field("_giftsName", &Menu::_giftsName), field("_otto", &Menu::_otto),
     field("_minigameButton", &Menu::_minigameButton), field("_postitionX", &Menu::_postitionX),
     field("_easeInOut", &Menu::_easeInOut)},
    {method("make", &Menu::make), method("tapMenu", &Menu::tapMenu), method("makeWay", &Menu::makeWay),
     method("tapTournament", &Menu::tapTournament), method("tapDailyRank", &Menu::tapDailyRank),
     method("tapSettings", &Menu::tapSettings), method("tapDailySpin", &Menu::tapDailySpin),
     method("tapMiniGames", &Menu::tapMiniGames), method("tapPuzzles", &Menu::tapPuzzles),
     method("tapNews", &Menu::tapNews), method("tapMessages", &Menu::tapMessages), method("tapGifts", &Menu::tapGifts),
     method("tapLeague", &Menu::tapLeague), method("tapDevTestCustomization", &Menu::tapDevTestCustomization)});

Menu* Menu::Make() {
    return Helpers::Create<Menu>("shared/sharedProgressionLobbyMenu");
}

void Menu::onStarted() {
    SupportManager::introducePlayer();
    AlertManager::whenInitialized(this, [this] {
        Alert* behindSettings = AlertManager::GetAlert("Settings").get();
        auto show = [this, behindSettings] {
            int32_t waiting = behindSettings->count();
            // None waiting hides the mark, one shows "!", and three show "3".
            _supportAlert->setActive(waiting > 0);
            _supportMessageCount->setText(waiting == 1 ? Text("!") : Text(std::to_string(waiting)));
        };
        // Listening covers later changes; the call after it is for what is waiting already.
        behindSettings->onUpdate.add(this, show);
        show();
    });
}

// Otto hangs beside it, and must be out of sight as well.
float Menu::hiddenX() const {
    // Counted to the right: a menu 400 wide, an Otto of 150 and a padding of 30 give 580.
    return _rect->width() + _otto->width() + CanvasManager::Padding().right;
}

// On high screens the tiles grow with it. Whoever turns his device meanwhile shall still find the lowest.
void Menu::onFrame() {
    MonoStateMachine::onFrame();
    // Cells are reckoned anew each frame, so a closed menu can be passed over and is right again
    // once it shows.
    if (!_container->active()) return;
    constexpr float usual = 166, most = 214, tall = 1080, rows = 5;
    // Each of the five rows takes a fifth of the height beyond 1080: 1280 gives 166 + 200 / 5 =
    // 206, and from 1320 on it stays at 214. Lower screens keep 166. The cell's width is left
    // alone.
    _tiles->setCell({_tiles->cell().x, std::clamp(usual + (_rect->rect().height - tall) / rows, usual, most)});
}

void Menu::tapMenu() {
    // The back key ends here too. As isOpen counts a sliding menu, a press meanwhile is claimed
    // and changes nothing.
    if (_menuOpened != MenuOpenState::Opening) slide(_menuOpened == MenuOpenState::Closed);
}

void Menu::slide(bool opens) {
    constexpr double duration = 0.5;
    _menuOpened = MenuOpenState::Opening;
    _slidesIn = opens;
    SoundPlayer::PlaySound(opens ? "effects/dialog-open" : "effects/dialog-close");
    if (opens) {
        _container->setActive(true);
        // Asked at each opening, since the player may have connected his account since the last
        // one.
        nameGifts();
        _rect->setAnchoredPosition({hiddenX(), 0});
        tween::turnTo(_otto, 0, 1.8).from(24.f).ease(Ease::OutElastic, 1, 0.45);
    }
    tween::fadeTo(_veil, opens ? 1 : 0, duration).from(opens ? 0.f : 1.f);
    // makeWay can turn the menu back while it slides in. Left alive, the earlier move would pull
    // against the new one and at its end mark the menu as opened. The new move names no start, so
    // it sets out from wherever the menu stands.
    Tweens::current().kill(_rect.get());
    tween::moveXTo(_rect, opens ? _postitionX : hiddenX(), duration).ease(_easeInOut).onComplete([this, opens] {
        _menuOpened = opens ? MenuOpenState::Opened : MenuOpenState::Closed;
        // Switched off only at the end, or nothing would be seen of the way out.
        _container->setActive(opens);
    });
}

// Who knows his way taps while it is still sliding in.
bool Menu::makeWay() {
    if (_menuOpened == MenuOpenState::Closed || (_menuOpened == MenuOpenState::Opening && !_slidesIn)) return false;
    slide(false);
    return true;
}

void Menu::tapPuzzles() {
    // The lock is asked first, so a tap on a locked door leaves the menu open.
    if (Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::PuzzlesId)) open("modal_puzzle_area");
}

// The friends of a connected account have presents for each other; a guest gives something to those of the game.
void Menu::nameGifts() {
    bool connected = PublishingEngine::AuthenticationFacebook::Connected();
    _giftsName->setText(StringLocalized(connected ? "network_gifts_title" : "button_give").value());
}

void Menu::tapGifts() {
    if (!makeWay()) return;
    // The same question as in nameGifts, so that the door leads where its label says.
    PublishingEngine::AuthenticationFacebook::Connected() ? ModalFacebookGifts::Make()
                                                          : ModalCollectionQuickSend::ChooseAndMake();
}

void Menu::tapMessages() {
    if (Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::MessagesId)) open("modal_messages");
}

// Does not ask makeWay, so the menu stays as it is.
void Menu::tapDevTestCustomization() {
    constexpr int32_t pawPrint = 5, daubers = 1;
    ModalUnlockedCollections::Make({pawPrint}, daubers);
}

void Menu::tapDailySpin() {
    if (makeWay()) ModalDailySpinV2::MakeProgression();
}

// A locked one says so itself.
void Menu::tapMiniGames() {
    // makeWay already starts the slide, so it must come second: a locked game leaves the menu in
    // place.
    if (_minigameButton->isFeatureUnlocked() && makeWay()) _minigameButton->tapPlayBonus();
}

void Menu::tapLeague() {
    // The container stays active until the slide ends, so the button is still there to be tapped.
    if (makeWay()) _tiles->object().get<LeagueButton>()->tapOpen();
}

void Menu::open(const Text& prefabKey) {
    if (makeWay()) MonoModal::Make(prefabKey);
}

#include "lobby/chrome/shared_lobby_footer.hpp"

#include "common/platform/navigation.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "features/store/shop/open_shop.hpp"
#include "features/tutorial/firstplay/modal_meta_unlock_intro.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/root/game.hpp"

const ClassInfo SharedLobbyFooter::info(
    "SharedLobbyFooter", &Component::info, makes<SharedLobbyFooter>(),
    {field("_leftSide", &SharedLobbyFooter::_leftSide), field("_container", &SharedLobbyFooter::_container),
     field("_highlight", &SharedLobbyFooter::_highlight), field("_playButton", &SharedLobbyFooter::_playButton),
     field("_name", &SharedLobbyFooter::_name)},
    {method("make", &SharedLobbyFooter::make), method("tapProfile", &SharedLobbyFooter::tapProfile),
     method("tapBuyPowerUps", &SharedLobbyFooter::tapBuyPowerUps), method("tapPlay", &SharedLobbyFooter::tapPlay),
     method("tutorialHide", &SharedLobbyFooter::tutorialHide),
     method("tutorialSlide", &SharedLobbyFooter::tutorialSlide), method("setTopMost", &SharedLobbyFooter::setTopMost),
     method("setToLayer", &SharedLobbyFooter::setToLayer), method("returnToLobby", &SharedLobbyFooter::returnToLobby)});

SharedLobbyFooter* SharedLobbyFooter::Make() {
    return Helpers::Create<SharedLobbyFooter>("shared/sharedLobbyFooter");
}

void SharedLobbyFooter::onStarted() {
    if (!Game::Me()) return;  // in a preview
    auto showName = [this](TabulonRow* = nullptr) { _name->setTypedText(Game::Me()->name()); };
    Game::Me()->defaultRow()->onUpdate.add(this, showName);
    showName();
    if (TabulonMLPtr hidden = Helpers::settingZML("lobby_ui_hide"); hidden && hidden->canAfford()) tutorialHide();
}

void SharedLobbyFooter::onDestroyed() {
    if (_leftSide) _leftSide->destroy();  // it may be lifted
}

void SharedLobbyFooter::tapProfile() {
    MonoModal::CloseModalsOfType<ModalProfileV2>();
    ModalProfileV2::Make({});
}

void SharedLobbyFooter::tapBuyPowerUps() {
    constexpr int32_t powerUpsTab = 2;
    Helpers::OpenShop(powerUpsTab);
}

void SharedLobbyFooter::tapPlay() {
    if (ModalMetaUnlockIntro::AskBeforeFirstRound()) return;
    _playButton->setInteractable(false);
    MonoModal::Make("modal_pregame_classic", whileAlive(this, [this](MonoModal& preGame) {
                        preGame.onClose.add(this, [this] { _playButton->setInteractable(true); });
                    }));
}

void SharedLobbyFooter::tutorialHide() {
    _container->setAnchoredPosition({0, -60});
}

void SharedLobbyFooter::tutorialSlide() {
    tween::moveYTo(_container, _container->height(), 0.5);
}

void SharedLobbyFooter::setToLayer(CanvasManager::Layer layer) {
    if (!_placeholder) {
        _placeholder = &_leftSide->copy(_leftSide->parent(), "PlaceHolder");
        _placeholder->setSiblingIndex(_leftSide->siblingIndex());
    }
    _leftSide->setParent(CanvasManager::GetLayer(layer), Placement::KeepWorld);
    _highlight->setAlpha(1);
}

void SharedLobbyFooter::returnToLobby() {
    tween::fadeTo(*_highlight, 0, 1);
    if (!_placeholder) return;
    _leftSide->setParent(_placeholder->parent(), Placement::KeepWorld);
    _leftSide->setSiblingIndex(_placeholder->siblingIndex());
    _placeholder->destroy();
}

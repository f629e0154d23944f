#include "room/powerup/auto_toggles.hpp"

#include "bingo/player/active_cards.hpp"
#include "bingo/player/bingo_player.hpp"
#include "bingo/player/power_up_manager.hpp"
#include "common/audio/sound_player.hpp"
#include "common/game/screens.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/live/row_set.hpp"
#include "data/user/user.hpp"
#include "engine/ui/button.hpp"
#include "engine/ui/canvas.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "framework/canvas/screen_use.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/screens/context.hpp"
#include "fx/sequence/polishing_sequence.hpp"
#include "lobby/pregame/tiles/chicklet_pre_game.hpp"
#include "net/commands/progress/tutorials.hpp"
#include "net/commands/round/round.hpp"
#include "room/powerup/power_up_display.hpp"

class SharedAutoPowerUpToggle::ParentState : public StateOf<SharedAutoPowerUpToggle> {};
class SharedAutoPowerUpToggle::StateOn : public ParentState {
    void enter() override { _m->setAutomatic(true); }
};
class SharedAutoPowerUpToggle::StateOff : public ParentState {
    void enter() override { _m->setAutomatic(false); }
};
class SharedAutoPowerUpToggle::StateLocked : public ParentState {
    void enter() override { _m->setAutomatic(false); }
};

const ClassInfo SharedAutoPlayToggle::info("SharedAutoPlayToggle", &SharedToggle::info, makes<SharedAutoPlayToggle>(),
                                           {field("showTutorialOnToggle",
                                                  &SharedAutoPlayToggle::showTutorialOnToggle)});
const ClassInfo SharedAutoPowerUpToggle::info(
    "SharedAutoPowerUpToggle", &MonoStateMachine::info, makes<SharedAutoPowerUpToggle>(),
    {field("_onButton", &SharedAutoPowerUpToggle::_onButton), field("_offButton", &SharedAutoPowerUpToggle::_offButton),
     field("_powerUpDisplay", &SharedAutoPowerUpToggle::_powerUpDisplay),
     field("_onClip", &SharedAutoPowerUpToggle::_onClip), field("_offClip", &SharedAutoPowerUpToggle::_offClip)},
    {method("tapAutoPowerUp", &SharedAutoPowerUpToggle::tapAutoPowerUp)});
const ClassInfo DevAutoPowerup::info("DevAutoPowerup", &Component::info, makes<DevAutoPowerup>(), {},
                                     {method("powerUpManagerProgressChange",
                                             &DevAutoPowerup::powerUpManagerProgressChange)});

namespace {
constexpr const char* autoPlay = "auto_play";

int32_t tutorialCount(const Text& tutorial, std::string_view column) {
    TabulonRowSet* tutorials = Game::Me() ? Game::Me()->getRowSet("tutorials") : nullptr;
    TabulonRowPtr row = tutorials ? tutorials->get(tutorial) : nullptr;
    return row ? row->getInt(column) : 0;
}
}  // namespace

// Auto play

SharedAutoPlayToggle* SharedAutoPlayToggle::Make() {
    return Helpers::Create<SharedAutoPlayToggle>("shared/SharedAutoPlayToggle");
}

// After a round it comes up where he has just tapped to go on, and may tap again before he looks.
void SharedAutoPlayToggle::onStarted() {
    SharedToggle::onStarted();
    if (!Game::inRound()) return;
    Ref<Button> button = object().get<Button>();
    button->setEnabled(false);
    afterSeconds(1.5, [button] { button->setEnabled(true); });
}

bool SharedAutoPlayToggle::getServerState() {
    return Game::Me() && Game::Me()->personal()->getBool(autoPlay);
}

void SharedAutoPlayToggle::toggleOn() {
    if (touched() && showTutorialOnToggle && Game::Me() && tutorialCount(autoPlay, "seen") != 1)
        showTutorial();
    else
        hideDim();
    SharedToggle::toggleOn();
    if (touched()) saveToServer();  // the choice of other cards opens before this dialog has gone
}

void SharedAutoPlayToggle::toggleOff() {
    SharedToggle::toggleOff();
    hideDim();
    if (touched()) saveToServer();
}

void SharedAutoPlayToggle::showTutorial() {
    constexpr int32_t shownEnough = 2, aboveDim = 5;
    ServerBase::TutorialStart(autoPlay, "");
    if (!_canvas) _canvas = &object().add<Canvas>();
    _canvas->setOrder(CanvasManager::GetSortOrderOf(object()) + aboveDim);
    MonoModal::OnModalOpen->add(this, [this](MonoModal&) {  // which would lie below it
        if (_canvas) _canvas->destroy();
    });
    _dimRaycaster->setActive(true);
    Rect wish = _dimRaycaster->worldRect();
    Vec2 way = ScreenUse(*_dimRaycaster).freePlace(wish).position() - wish.position();  // not over Play
    _dimRaycaster->setWorldPosition(_dimRaycaster->worldPosition() + way);
    _dim->play(whileAlive(this, [this] { hideDim(); }));
    if (tutorialCount(autoPlay, "starts") > shownEnough) ServerBase::TutorialSeen2(autoPlay, "");
}

void SharedAutoPlayToggle::hideDim() {
    if (_canvas) _canvas->destroy();
    if (_dimRaycaster) _dimRaycaster->setActive(false);
}

// The switch is a side matter: whoever waits goes on, also when it could not be saved.
void SharedAutoPlayToggle::saveToServer() {
    Action goOn = std::exchange(_callback, {});
    if (Game::Me() && ChickletPreGame::autoPlayOffered())
        Server::BingoAutoPlayToggle(isOn(), [goOn, settle = anticipate(autoPlay)](const ServerRequest& reply) {
            settle(reply);
            if (goOn) goOn();
        });
    else if (goOn)
        goOn();
}

// Automatic power-ups

void SharedAutoPowerUpToggle::onStarted() {
    auto* cards = Context::Get<ActiveCards>();
    if (!cards) return showStateObject("StateOff");
    _powerUpManager = cards->player().powerUpManager();
    setBusy(_powerUpManager->fastmodeEnabled());
    if (Helpers::settingString("main_tutorial", {}) == "mainTutorial_4" && tutorialCount("TutorialGame5", "seen") == 0)
        toState<StateLocked>();
    else if (Game::Me()->personal()->getInt("auto_power_up") != 0)
        toState<StateOn>();
    else
        toState<StateOff>();
    _powerUpManager->onAutoPowerUpsUpdated.add(this, [this] {
        if (!state<StateLocked>()) switchTo(_powerUpManager->autoPowerupEnabled());
    });
}

void SharedAutoPowerUpToggle::setAutomatic(bool automatic) {
    _powerUpManager->setAutoPowerupEnabled(automatic);
    _powerUpDisplay->setAutomatic(automatic);
}

void SharedAutoPowerUpToggle::tapAutoPowerUp() {
    if (_busy || !_powerUpManager || state<StateLocked>()) return;
    bool automatic = !state<StateOn>();
    Server::PowerUpsAutoSet(automatic ? 1 : 0);  // he may think again before the answer
    SoundPlayer::PlaySoundClip(automatic ? _onClip : _offClip);
    switchTo(automatic);
    _powerUpDisplay->sayWhoFires();
}

void SharedAutoPowerUpToggle::switchTo(bool automatic) {
    if (automatic)
        toState<StateOn>();
    else
        toState<StateOff>();
}

void SharedAutoPowerUpToggle::setBusy(bool busy) {
    _busy = busy;
    _onButton->setInteractable(!busy);
    _offButton->setInteractable(!busy);
}

void DevAutoPowerup::powerUpManagerProgressChange(float progress) {
    if (progress < 1) return;
    nextFrame([] {
        if (auto* cards = Context::Get<ActiveCards>()) cards->player().powerUpManager()->requestUse();
    });
}

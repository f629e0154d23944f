#include "features/tutorial/firstplay/modal_meta_unlock_intro.hpp"

#include "bingo/flow/bingo_prepare.hpp"
#include "common/localization/mono_text_localized.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/scene/scene.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/progression/mascot/mascot_entrence.hpp"
#include "features/progression/story/story.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "net/commands/progress/tutorials.hpp"
#include "net/pipeline/server_request.hpp"

using Intro = ModalMetaUnlockIntro;

const ClassInfo Intro::info(
    "ModalMetaUnlockIntro", &MonoModal::info, makes<Intro>(),
    {field("_buttonPlayed", &Intro::_buttonPlayed), field("_buttonNew", &Intro::_buttonNew),
     field("_buttonsGroup", &Intro::_buttonsGroup), field("_welcomeText", &Intro::_welcomeText),
     field("_mascotEntrence", &Intro::_mascotEntrence), field("_exitDuration", &Intro::_exitDuration),
     field("_animateMascotOnIntro", &Intro::_animateMascotOnIntro), field("_tapPlay", &Intro::_tapPlay),
     field("_tappedPlayedBefore", &Intro::_tappedPlayedBefore)},
    {method("tapPlayedBingo", &Intro::tapPlayedBingo), method("tapLearnToPlay", &Intro::tapLearnToPlay),
     method("tapPlayedBingoTutorial", &Intro::tapPlayedBingoTutorial),
     method("tapLearnToPlayTutorial", &Intro::tapLearnToPlayTutorial), method("tapToLobby", &Intro::tapToLobby),
     method("playSelectedTutorial", &Intro::playSelectedTutorial), method("playTutorial", &Intro::playTutorial),
     method("checkTutorial", &Intro::checkTutorial)},
    {function("makeTutorial", &Intro::makeTutorial), function("playBingo", &Intro::playBingo)});

namespace {
// The tutorial that greets a newcomer, and the flag of who has sent it away.
constexpr const char* greeting = "welcome";

constexpr const char* openingStory = "progressionCutsceneIntroWelcomeScreen";
}  // namespace

void Intro::Make(Step<Intro> initialization, const Text& key) {
    MonoModal::Make<Intro>(std::move(initialization), key);
}

void Intro::makeTutorial(int32_t id) {
    Make({}, id >= 1 ? Helpers::GetPrefabKey(id) : Text());
}

void Intro::make() {
    MonoModal::make();
    auto* welcome = _welcomeText ? _welcomeText->object().get<MonoTextLocalized>() : nullptr;
    if (welcome && Helpers::settingInt("set_name_prompt", 0) == 1)
        welcome->textDisplay().setText(
            StringLocalized("set_name_varient_intro", {Markup::literal(Game::Me()->name())}));
    Map keys = data().value_or(Map());
    _tutorialPlayedBefore = keys["tutorial_key_played_before"].text("mainTutorialFull2Card");
    _tutorialLearnToPlay = keys["tutorial_key_learn_to_play"].text("mainTutorialFast1Card");

    if (_buttonsGroup && _mascotEntrence) {
        _buttonsGroup->setAlpha(0);
        _buttonsGroup->setInteractable(false);
        _entrance = _mascotEntrence->entranceComplete.add(this, &Intro::handleEntranceComplete);
    }
    if (_animateMascotOnIntro && _mascotEntrence) _mascotEntrence->animateEntrence();
    // The scene of his first round travels while he thinks.
    if (std::vector<Story> stories = Story::all(); !stories.empty()) stories[0].load();
}

void Intro::handleEntranceComplete() {
    _entrance.disconnect();
    _buttonsGroup->setInteractable(true);
    tween::fadeTo(_buttonsGroup, 1, 0.5);
}

// Answers

void Intro::tapPlayedBingo() {
    answer(_tutorialPlayedBefore);
}
void Intro::tapLearnToPlay() {
    answer(_tutorialLearnToPlay);
}
void Intro::tapPlayedBingoTutorial() {
    noteAnswer(true);
}
void Intro::tapLearnToPlayTutorial() {
    noteAnswer(false);
}

void Intro::answer(const Text& tutorialKey) {
    exitSequence().call([this, tutorialKey] {
        checkTutorial();
        playTutorial(tutorialKey);
    });
}

void Intro::noteAnswer(bool playedBefore) {
    exitSequence().call([this, playedBefore] {
        _tappedPlayedBefore = playedBefore;
        _tapPlay = true;
    });
}

Sequence Intro::exitSequence() {
    setButtonsInteractable(false);
    Sequence exit(this);
    if (_buttonsGroup) {  // nobody is left who could ask
        Tweens::current().kill(_buttonsGroup.get());
        tween::fadeTo(_buttonsGroup, 0, 0.2);
    }
    if (_mascotEntrence) exit.call([this] { _mascotEntrence->animateExit(); }).wait(_exitDuration);
    return exit;
}

void Intro::tapToLobby() {
    ServerBase::TutorialSeen2(greeting, "");
    leave();
}

void Intro::leave() {
    setButtonsInteractable(false);
    if (Game::CurrentContext() == User::getLobbyContext()) return close();
    ModalScreenTransition::cover([] { Game::loadContext(User::getLobbyContext()); });
}

void Intro::checkTutorial() {
    setButtonsInteractable(false);
    _tutorialStarted = true;
}

void Intro::setButtonsInteractable(bool interactable) {
    for (const Ref<Button>& button : {_buttonPlayed, _buttonNew}) button->setInteractable(interactable);
    if (_buttonsGroup) _buttonsGroup->setInteractable(interactable);
}

// Starting

void Intro::playSelectedTutorial() {
    setButtonsInteractable(false);
    playTutorial(_tappedPlayedBefore ? _tutorialPlayedBefore : _tutorialLearnToPlay);
}

// One that the server refuses must not keep him here.
void Intro::playTutorial(const Text& tutorialKey) {
    TypeRowPtr row = Helpers::TutorialRow(tutorialKey);
    auto tutorial = row ? Helpers::TutorialCreate(row->getString("asset_name")) : nullptr;
    if (!tutorial) {
        Log::missing("tutorial", tutorialKey);
        return leave();
    }
    _tutorial = tutorial;
    tutorial->play(whileAlive(this, [this](bool played) {
        if (!played) leave();
    }));
}

void Intro::playBingo(int32_t cardNum, int32_t roomId, int32_t templateId) {
    auto* prepare = Context::Get<BingoPrepare>();
    TypeRowPtr row = prepare ? TypeSelect::Select("bingo_rooms", roomId) : nullptr;
    if (!row) return;
    auto room = std::make_shared<BingoRoomSettings>(row->id(), row->getJson("display_content"));
    room->overrideTutorial = true;
    room->setPrefabsTypeRow(TypeSelect::Select("prefabs", templateId));
    prepare->playBingoCore(cardNum, room, [](const ServerRequest* reply) {
        bool begins = reply && reply->wasSuccessful();
        if (auto* asking = begins ? nullptr : Scene::current().findComponent<Intro>()) asking->askAgain();
    });
}

// Whoever has connected an account at the front door, or plays after somebody who has left with his, comes here without
// having been told why the books are pale, nor asked.
bool Intro::AskBeforeFirstRound() {
    TabulonRowPtr personal = Game::Me()->personal();
    bool lookedAround = personal && personal->getString(greeting) == "1";
    if (!lookedAround && !Helpers::TutorialAvailable(greeting)) return false;
    if (!Helpers::TutorialAvailable("mainTutorialFast1Card") || !Helpers::TutorialAvailable("mainTutorialFull2Card"))
        return false;
    Action ask = [] {
        if (!Scene::current().findComponent<Intro>())
            Make([](Intro& asking) { asking.setLayer(CanvasManager::Layer::Modal); }, "modal_meta_unlock_intro");
    };
    Helpers::TriggerTutorialWithKey(openingStory, ask, [ask](bool) { ask(); });
    return true;
}

void Intro::askAgain() {
    if (auto tutorial = _tutorial.lock()) tutorial->forceKill();
    _tutorialStarted = _tapPlay = _tappedPlayedBefore = false;
    if (_mascotEntrence) _mascotEntrence->animateEntrence();
    if (_buttonsGroup) tween::fadeTo(_buttonsGroup, 1, 0.5);
    setButtonsInteractable(true);
}

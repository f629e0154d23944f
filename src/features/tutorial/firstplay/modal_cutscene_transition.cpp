/*
 * Plays a row of pictures with spoken lines, one scene for each tap. playCutscenes() starts the
 * bubble, the character, the sound and the fade of the next scene; when the line is done
 * awaitTap() enables the button, and tapContinue() leads back to playCutscenes(). Once the scenes
 * run out, finish() sends the bubble off and then goes to another context or to a following
 * tutorial. _cutsceneIndex counts the scenes already started, and _sequence holds the one motion
 * that is running.
 */
#include "features/tutorial/firstplay/modal_cutscene_transition.hpp"

#include "common/audio/sound_player.hpp"
#include "common/localization/string_localized.hpp"
#include "common/scene_helpers/music.hpp"
#include "common/templates/templates.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/motion/fade.hpp"
#include "engine/ui/button.hpp"
#include "features/progression/mascot/mascot_entrence.hpp"
#include "features/tutorial/dialog/shared_tutorial_dialog.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/root/game.hpp"
#include "fx/skeleton/animation_sequence_skeleton.hpp"
#include "fx/skeleton/moods.hpp"

using Cutscene = ModalCutsceneTransition;

template <>
const std::vector<Field> ConvertStruct<Cutscene::CutsceneData>::fields{
    field("_cutsceneImage", &Cutscene::CutsceneData::_cutsceneImage),
    field("_cutsceneCanvas", &Cutscene::CutsceneData::_cutsceneCanvas),
    field("_cutsceneLocalizationKey", &Cutscene::CutsceneData::_cutsceneLocalizationKey),
    field("_characterAnimation", &Cutscene::CutsceneData::_characterAnimation),
    field("_cutsceneMusic", &Cutscene::CutsceneData::_cutsceneMusic),
    field("_cutSceneStartSoundEffect", &Cutscene::CutsceneData::_cutSceneStartSoundEffect)};
const ClassInfo Cutscene::info("ModalCutsceneTransition", &MonoModal::info, makes<Cutscene>(),
                               {field("_cutscenes", &Cutscene::_cutscenes), field("_fadeSpeed", &Cutscene::_fadeSpeed),
                                field("_dialogObject", &Cutscene::_dialogObject),
                                field("_contextName", &Cutscene::_contextName),
                                field("_buttonAdvance", &Cutscene::_buttonAdvance),
                                field("_skeletalSequence", &Cutscene::_skeletalSequence),
                                field("_mascotEntrence", &Cutscene::_mascotEntrence)},
                               {method("tapContinue", &Cutscene::tapContinue), method("close", &Cutscene::close)},
                               {function("makeTutorial", &Cutscene::makeTutorial)});

void Cutscene::Make(Step<Cutscene> initialization, const Text& key) {
    MonoModal::Make<Cutscene>(std::move(initialization), key);
}

void Cutscene::makeTutorial(int32_t id) {
    // An id below 1 gives an empty key instead of asking for a prefab.
    Make({}, id >= 1 ? Helpers::GetPrefabKey(id) : Text());
}

void Cutscene::make() {
    Renderer::dissolve();  // its first picture stands at once
    MonoModal::make();
    // Stays empty when the row names no tutorial, which switchToContext() takes as leave to load
    // the context.
    _tutorialOnEnd = data().value_or(Map())["tutorial_key_after"].text();
    resetScenes();
    playCutscenes();
}

void Cutscene::resetScenes() {
    // Later pictures start clear and fade in. The first is set to full at once, so its own fade
    // has nothing left to change.
    for (const CutsceneData& scene : _cutscenes) scene._cutsceneCanvas->setAlpha(0);
    if (!_cutscenes.empty()) _cutscenes[0]._cutsceneCanvas->setAlpha(1);
    _buttonAdvance->setInteractable(false);
    // A tap on the bubble's screen enables the button before the line has ended. tapContinue()
    // still asks whether the text is set, so this alone does not skip a line.
    if (Button* tapScreen = _dialogObject->tapScreen())
        tapScreen->onTap.add(this, [this] { _buttonAdvance->setInteractable(true); });
}

void Cutscene::playCutscenes() {
    // A fade that is still running is stopped before the next scene gets its own sequence.
    _sequence.kill();
    if (_cutsceneIndex >= _cutscenes.size()) return finish();
    // The index moves on here, so during a scene it is one ahead. With three scenes the first
    // three calls play 0 to 2 and the fourth finishes. The sequence below keeps a reference to the
    // scene, so _cutscenes must not change while it plays.
    const CutsceneData& scene = _cutscenes[_cutsceneIndex++];
    // Only the last scene's effect is ended here; its music plays on.
    if (_soundEffectAudioSource) _soundEffectAudioSource->fadeOut(0);
    playDialog(scene);
    animateCharacter(scene);
    _sequence = Sequence(this);
    _sequence.call([this, &scene] { playSound(scene); }).append(tween::fadeTo(scene._cutsceneCanvas, 1, _fadeSpeed));
}

void Cutscene::playDialog(const CutsceneData& scene) {
    _dialogObject->intro({});
    // awaitTap() is the callback for the end of the line, and whileAlive ties it to this dialog.
    _dialogObject->play("1", StringLocalized(scene._cutsceneLocalizationKey).value(),
                        whileAlive(this, [this] { awaitTap(); }), {}, nullptr, nullptr);
}

void Cutscene::awaitTap() {
    _buttonAdvance->setInteractable(true);
    _dialogObject->showGoOnSign();
}

void Cutscene::animateCharacter(const CutsceneData& scene) {
    Text clip = clipOfMood(scene._characterAnimation);
    // The index has already moved on, so 1 means the first scene. Only there does the mascot make
    // its entrance; later scenes, or a first one without a mascot, play the mood on the skeleton.
    // An empty clip leaves the skeleton as it is.
    if (_cutsceneIndex == 1 && _mascotEntrence) {
        if (!clip.empty()) _mascotEntrence->setOnEntrenceAnimation(clip);
        // An entrance that starts by itself is not started a second time.
        if (!_mascotEntrence->animateOnStart()) _mascotEntrence->animateEntrence();
    } else if (_skeletalSequence && !clip.empty()) {
        _skeletalSequence->play(clip, AnimationSequenceSkeleton::PlayType::PlayOnceAndReturnToCurrentLoop);
    }
}

void Cutscene::playSound(const CutsceneData& scene) {
    if (scene._cutSceneStartSoundEffect)
        _soundEffectAudioSource = SoundPlayer::PlaySoundClip(scene._cutSceneStartSoundEffect);
    // A scene that names no music lets the current piece go on.
    if (!scene._cutsceneMusic.empty()) Helpers::MusicStartNew(scene._cutsceneMusic);
}

void Cutscene::tapContinue() {
    if (!_buttonAdvance->interactable() || !_dialogObject || !_dialogObject->isTextSet()) return;
    // Disabled before the next scene starts, so a quick second tap cannot skip it. The button
    // comes back with the end of the line or a tap on the bubble's screen.
    _buttonAdvance->setInteractable(false);
    playCutscenes();
}

void Cutscene::finish() {
    _sequence = Sequence(this);
    // The wait gives the bubble time to leave before the context changes or the dialog closes.
    _sequence
        .call([this] {
            if (_dialogObject) _dialogObject->animateOut();
        })
        .wait(1)
        .call([this] { switchToContext(); });
}

void Cutscene::switchToContext() {
    // The context is loaded only when no tutorial is to follow; a tutorial's key goes before it.
    if (!_contextName.empty() && _tutorialOnEnd.empty()) return Game::loadContext(_contextName);
    Action end = whileAlive(this, [this] {
        Renderer::dissolve();
        close();
    });
    // If the tutorial plays, end is passed along as its callback. If it does not, end is called
    // here, since otherwise the dialog would stay open.
    Helpers::TriggerTutorialWithKey(_tutorialOnEnd, end, [end](bool played) {
        if (!played) end();
    });
}

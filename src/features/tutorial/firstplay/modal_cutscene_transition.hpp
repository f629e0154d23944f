#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/sound/source.hpp"
#include "framework/dialogs/mono_modal.hpp"

class AnimationSequenceSkeleton;
class Button;
class CanvasGroup;
class Image;
class MascotEntrence;
class SharedTutorialDialog;

// A short story in pictures. Each fades in with a line of its speaker, and a tap leads on once the line stands there.
// After the last one a tutorial follows ("tutorial_key_after" of the dialog's data), which then closes this dialog, or
// another screen.
class ModalCutsceneTransition : public MonoModal {
    REGISTERED_CLASS
public:
    struct CutsceneData {
        Ref<Image> _cutsceneImage;
        Ref<CanvasGroup> _cutsceneCanvas;
        Text _cutsceneLocalizationKey;
        Text _characterAnimation;  // a mood, or empty
        Text _cutsceneMusic;       // a playlist, or empty
        SoundClipPtr _cutSceneStartSoundEffect;
    };

    static void Make(Step<ModalCutsceneTransition> initialization, const Text& key);
    static void makeTutorial(int32_t id);  // by its row in "prefabs"

    void make() override;
    void processInput() override { tapContinue(); }
    void tapContinue();

private:
    void resetScenes();
    void playCutscenes();
    void playDialog(const CutsceneData& scene);
    void awaitTap();
    void animateCharacter(const CutsceneData& scene);
    void playSound(const CutsceneData& scene);
    void finish();
    void switchToContext();

    // Authored.
    std::vector<CutsceneData> _cutscenes;
    double _fadeSpeed = 0.5;  // seconds
    Ref<SharedTutorialDialog> _dialogObject;
    Text _contextName = "contextProgressionLobby";
    Ref<Button> _buttonAdvance;
    Ref<AnimationSequenceSkeleton> _skeletalSequence;
    Ref<MascotEntrence> _mascotEntrence;

    Text _tutorialOnEnd;
    Ref<SoundSource> _soundEffectAudioSource;
    size_t _cutsceneIndex = 0;  // of the next one
    Sequence _sequence;
};

template <>
struct ConvertType<ModalCutsceneTransition::CutsceneData> : ConvertStruct<ModalCutsceneTransition::CutsceneData> {};

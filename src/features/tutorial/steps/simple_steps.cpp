#include "base/text/strings.hpp"
#include "common/audio/clip_field.hpp"
#include "common/audio/sound_player.hpp"
#include "common/game/session.hpp"
#include "common/templates/template_source.hpp"
#include "data/user/user.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "features/tutorial/run/tutorial_step.hpp"
#include "net/commands/progress/tutorials.hpp"

// Steps that do one thing, and show nothing.
namespace Zolvane::Tutorial {
namespace {
// From here on the tutorial is not played again.
class FlagSeen : public TutorialStep {
    REGISTERED_CLASS
    Text getTypeName() const override { return "Flag Tutorial Seen"; }

    void play(Action callback, int step) override {
        TutorialStep::play(std::move(callback), step);
        Text name = Strings::replace(VariantName(parent().name()).base, "_vQuintar", "");
        TabulonRowPtr personal = Game::Me() ? Game::Me()->personal() : nullptr;
        if (personal && personal->getString(name) != "1") ServerBase::TutorialSeen2(name, "");
        playCallback();
    }
};
const ClassInfo FlagSeen::info("FlagSeen", &TutorialStep::info, makes<FlagSeen>());

class PlaySFX : public TutorialStep {
    REGISTERED_CLASS
    Text getTypeName() const override { return "Play SFX"; }

    void play(Action callback, int step) override {
        TutorialStep::play(std::move(callback), step);
        SoundPlayer::Source sound =
            SoundPlayer::PlaySoundClip(audioClip, {.volume = volume, .pitch = pitch, .force = true});
        // Not by its callback: with the sounds switched off that never comes.
        completeWhen([this, sound] { return !waitForCallback || !sound; });
    }

    SoundClipPtr audioClip;
    float volume = 1, pitch = 1;
    bool waitForCallback = false;
};
const ClassInfo PlaySFX::info("PlaySFX", &TutorialStep::info, makes<PlaySFX>(),
                              {field("audioClip", &PlaySFX::audioClip), field("volume", &PlaySFX::volume),
                               field("pitch", &PlaySFX::pitch), field("waitForCallback", &PlaySFX::waitForCallback)});

// Another tutorial goes on in this one's place, which never completes.
class PlayTutorial : public TutorialStep {
    REGISTERED_CLASS
    Text getTypeName() const override { return "Play Tutorial"; }

    void play(Action callback, int step) override {
        TutorialStep::play(std::move(callback), step);
        _target = Tutorial::load(targetTutorial);
        if (!_target) throw GameError("there is no tutorial to go on with");
        parent().releaseHolds();
        auto end = whilePlaying([this](auto...) { parent().forceKill(); });
        _target->onKilled.add(playing(), end);
        _target->play(end);
    }
    void cleanUp() override {
        TutorialStep::cleanUp();
        if (TutorialPtr target = std::exchange(_target, nullptr); target && target->isPlaying()) target->forceKill();
    }

    Text targetTutorial;  // "tutorials/secondRound"
    TutorialPtr _target;
};
const ClassInfo PlayTutorial::info("PlayTutorial", &TutorialStep::info, makes<PlayTutorial>(),
                                   {field("targetTutorial", &PlayTutorial::targetTutorial)});

// A mark for those who read how far players get.
class TrackingStep : public TutorialStep {
    REGISTERED_CLASS
public:
    TrackingStep() { _displayName = "Tracking Step"; }

private:
    void play(Action callback, int step) override {
        TutorialStep::play(std::move(callback), step);
        playCallback();
    }

    Text tutorialName, tutorialStepName;
};
const ClassInfo TrackingStep::info("TrackingStep", &TutorialStep::info, makes<TrackingStep>(),
                                   {field("tutorialName", &TrackingStep::tutorialName),
                                    field("tutorialStepName", &TrackingStep::tutorialStepName)});
}  // namespace
}  // namespace Zolvane::Tutorial

#pragma once

#include "engine/motion/sequence.hpp"
#include "framework/dialogs/mono_modal.hpp"

class Button;
class CanvasGroup;
class Label;
class MascotEntrence;

namespace Zolvane::Tutorial {
class Tutorial;
}

// Asks a newcomer whether he has played bingo before, and starts the tutorial that fits: a round of his own either way.
// Whoever would rather look around goes to the lobby, and is asked again when he wants to play there. Inside a running
// tutorial the buttons may also only note the answer.
class ModalMetaUnlockIntro : public MonoModal {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalMetaUnlockIntro> initialization, const Text& key);
    static void makeTutorial(int32_t id);  // by its row in "prefabs"
    // Starts a round in a room of "bingo_rooms", played in a dialog of "prefabs". When it cannot begin, the newcomer is
    // asked anew.
    static void playBingo(int32_t cardNum, int32_t roomId, int32_t templateId);
    // For the lobby's play buttons. False when there is nothing to ask.
    static bool AskBeforeFirstRound();

    void make() override;
    void processInput() override {}  // the back key answers nothing

    // The buttons.
    void tapPlayedBingo();
    void tapLearnToPlay();
    void tapPlayedBingoTutorial();
    void tapLearnToPlayTutorial();
    void tapToLobby();

    void playSelectedTutorial();  // that of the noted answer
    void playTutorial(const Text& tutorialKey);
    void checkTutorial();

private:
    void leave();
    Sequence exitSequence();
    void answer(const Text& tutorialKey);
    void noteAnswer(bool playedBefore);
    void askAgain();
    void setButtonsInteractable(bool interactable);
    void handleEntranceComplete();

    // Authored.
    Ref<Button> _buttonPlayed, _buttonNew;
    Ref<CanvasGroup> _buttonsGroup;
    Ref<Label> _welcomeText;
    Ref<MascotEntrence> _mascotEntrence;
    double _exitDuration = 2;
    bool _animateMascotOnIntro = true;

    Text _tutorialPlayedBefore, _tutorialLearnToPlay;  // by their keys
    bool _tutorialStarted = false;
    bool _tapPlay = false, _tappedPlayedBefore = false;  // what tutorials wait for
    std::weak_ptr<Zolvane::Tutorial::Tutorial> _tutorial;
    ScopedConnection _entrance;
};

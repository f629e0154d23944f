#pragma once

#include "features/tutorial/run/tutorial_step.hpp"

class Object;

namespace Zolvane::Tutorial {
class ITutorialDialog;

// The step in which somebody says one or more lines. What shows them is made from a template and may stay for the next
// step with the same `key`, so that a conversation with other steps in between keeps one bubble on the screen.
//   {"kind": "Dialog", "dialogTemplate": "shared/sharedTutorialDialog", "clearingMode": "Clear",
//    "dialogs": [{"localizationKey": "tutorial_welcome", "endingMode": "WaitForTap"}]}
class Dialog : public TutorialStep {
    REGISTERED_CLASS
public:
    enum class ClearingMode { Retain, RetainIntro, Clear, ClearIntroOutro };
    enum class EndingMode { None, Duration, WaitForTap, Custom };  // Custom: whatever shows the line ends it

    struct DialogText {
        Text localizationKey;
        Text text;  // the author's own words, for a key without a text
        EndingMode endingMode = EndingMode::Duration;
        float endingDelay = 0.5f;  // seconds, for Duration
        Text dialogData;           // how the speaker moves: "Greet", "Thoughtful" …
        bool hasBlocker = false;
        Text blocker;  // an object that goes when the line ends, by its path
        bool isLocalized = false, pendingUpdates = false;
    };

    Text getTypeName() const override { return "Dialog"; }
    void play(Action callback, int step) override;
    void cleanUp() override;
    void takeBack() override;

    // For what shows the lines.
    bool isFirstDialog() const { return _currentIndex == 0; }
    bool isFinalDialog() const { return _currentIndex + 1 >= std::ssize(dialogs); }
    const DialogText* getCurrentDialogText() const;  // none past the end
    bool awaitsTap() const;                          // the current line ends with a tap anywhere
    void skipTextStep();                             // the line ends now
    void skipDialogNextAction();                     // the step never goes on: its tutorial has ended

    bool missingLocalization() const;  // a line has no text in the game's texts, or waits for a new one

private:
    ITutorialDialog* view() const;
    Object* makeView();
    void watchView();
    Text currentSpeaker() const;
    Map values() const;
    Text wordsOf(const DialogText& line, const Map& values) const;
    void doNext();
    void afterText(double stays);  // so long, if it goes by itself
    void doneCurrent();
    void destroyBlocker();
    void createDialogBlocker();
    void removeDialogBlocker();

    // Authored.
    Text dialogTemplate;
    ClearingMode clearingMode = ClearingMode::Retain;
    Text speaker = "1";
    Map data;
    Text key;  // "default" when empty
    std::vector<DialogText> dialogs;
    float endingDelay = 0.5f;  // each line has its own

    int _currentIndex = 0;
    Ref<Object> _view;
    bool _doNextSkip = false;
    Ref<Object> _tapToContinue;
};
}  // namespace Zolvane::Tutorial

template <>
const std::vector<Field> ConvertStruct<Zolvane::Tutorial::Dialog::DialogText>::fields;
template <>
struct ConvertType<Zolvane::Tutorial::Dialog::DialogText> : ConvertStruct<Zolvane::Tutorial::Dialog::DialogText> {};

#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/scene/component.hpp"
#include "features/tutorial/dialog/i_tutorial_dialog.hpp"

class Button;
class LiveOperation;

// A tutorial's line on a card: a mascot, the words at once, perhaps a payout and something about an event. The player
// goes on by its button. Who has seen the decorating rooms before may skip the whole tutorial here.
class SharedTutorialPopup : public Component, public Zolvane::Tutorial::ITutorialDialog {
    REGISTERED_CLASS
public:
    using Tutorial = Zolvane::Tutorial::Tutorial;
    using Dialog = Zolvane::Tutorial::Dialog;

    static SharedTutorialPopup* Make();  // from "shared/sharedTutorialPopup"
    SharedTutorialPopup* make() { return this; }
    inline static const PerWorld<Event<>> onTutorialSkipped;

    void play(const Text& speaker, const Text& text, Action callback, const Map& dict, Tutorial* parent,
              Dialog* dialog) override;
    void clear() override;

    void tapButton();
    void tapEducation(const Text& key);  // about the event of that name
    void skipTutorial();
    static bool hasSeenPreviousTutorial();
    static void getStartingSupplyPayout();

private:
    void onStarted() override;
    void cheer();
    void callBack();

    // Authored.
    Ref<Object> _mascotContainer;
    Ref<Button> _button;
    Ref<Object> _tutorialSkipButton;
    SoundClipPtr _onOpenSfx;

    Ref<LiveOperation> _op;
    Action _callback;
    Ref<Tutorial> _tutorial;
};

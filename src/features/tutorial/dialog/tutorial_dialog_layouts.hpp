#pragma once

#include "engine/motion/sequence.hpp"
#include "features/tutorial/dialog/shared_tutorial_dialog.hpp"

// The ways in which the tutorials' bubble comes and goes. A template carries one of them; whoever lets it speak knows
// the bubble alone.

// Drops in from above. In the tutorial's round it also counts what the player collects.
class SharedTutorialDialogTop : public SharedTutorialDialog {
    REGISTERED_CLASS
public:
    void intro(Action callback) override;
    void animateOut() override;

    void showCollected(int32_t count, int32_t goal);
    void setCheckActive();                                      // the goal is met
    Object* target() const { return _collectionTarget.get(); }  // where collected things fly to

private:
    Ref<Object> _checkmark, _collectionTarget;  // authored
};

// A tip during a round. Where the counters stand beside the cards, it has its place below them, since above the cards
// it would hide numbers.
class SharedTutorialTip : public SharedTutorialDialogTop {
    REGISTERED_CLASS
public:
    void intro(Action callback) override;
    void animateOut() override;

private:
    void standIn(const Rect& free);

    Ref<Object> _medal, _words;  // authored
    bool _beside = false;
};

// Rises from below.
class SharedTutorialDialogBottom : public SharedTutorialDialog {
    REGISTERED_CLASS
public:
    void intro(Action callback) override;
    void animateOut() override;
};

class SharedTutorialDialogFade : public SharedTutorialDialog {
    REGISTERED_CLASS
public:
    void intro(Action callback) override;
    void animateOut() override;

private:
    Ref<CanvasGroup> _canvasGroup;  // authored
};

// The speaker walks in and the bubble grows out of him.
class SharedTutorialDialogProgression : public SharedTutorialDialog {
    REGISTERED_CLASS
public:
    void play(const Text& speaker, const Text& text, Action callback, const Map& dict, Tutorial* parent,
              Dialog* dialog) override;
    void intro(Action callback) override;
    void animateOut() override;

    virtual void setTextParent();  // the bubble grows to its full size
    void handleIntroComplete();

protected:
    void onCreated() override;

private:
    void showSigns(const Map& dict, const Dialog* dialog);

    // Authored.
    Ref<Object> _mascotDefault;  // who slides in, when there is no entrance of a mascot's own
    SoundClipPtr _storyIntroSound;
    Ref<Object> _buttonRect;           // slides in with the last line
    Ref<Object> _dialogNextIndicator;  // invites to tap on
    Vec2 _mascotOffPosition;
    bool _showTapNext = false;
};

// One whose lines may also stand there at once, for some seconds each. It stays until it is closed.
class SharedTutorialDialogProgressionUnlock : public SharedTutorialDialogProgression {
    REGISTERED_CLASS
public:
    void play(const Text& speaker, const Text& text, Action callback, const Map& dict, Tutorial* parent,
              Dialog* dialog) override;
    void intro(Action callback) override;
    void animateOut() override {}

    void setTextParent() override;
    void manualClose();

private:
    // Authored.
    Ref<Label> _text;
    float _textDelay = 3;
    Colour _baseTextColor;
};

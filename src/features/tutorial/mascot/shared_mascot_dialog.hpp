#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/scene/component.hpp"
#include "features/tutorial/dialog/i_tutorial_dialog.hpp"

class Button;
class CanvasGroup;
class Image;
class Label;
class Teletype;

// A character who slides in from the side and speaks in a bubble, perhaps with a voice. An empty line lets the bubble
// vanish until he speaks again. A line may end with a button that the player must tap. Each shows by its kind on which
// side it leaves.
class SharedMascotDialog : public Component, public Zolvane::Tutorial::ITutorialDialog {
    REGISTERED_CLASS
public:
    using Tutorial = Zolvane::Tutorial::Tutorial;
    using Dialog = Zolvane::Tutorial::Dialog;

    static SharedMascotDialog* Make();  // from "shared/SharedMascotDialog"
    SharedMascotDialog* make() { return this; }
    inline static const PerWorld<Event<SharedMascotDialog&>> OnMascotDialogCreated;

    void play(const Text& speaker, const Text& text, Action callback, const Map& dict, Tutorial* parent,
              Dialog* dialog) override;
    void clear() override { animateOut(); }
    void process(const Value& data);  // 1: from now on lines end with the button
    virtual void animateOut() {}
    virtual void setSpeaker(const Text& speaker);
    void removeDialog();  // at once; its step never goes on

    void tapButton();
    void toLobby();
    void skipStep();  // shows the whole line
    void clearText();
    void setTextBubble(Object* mascot);  // moves the bubble to where that character holds it

protected:
    void onCreated() override;
    void leaveTo(float x);

    Ref<Image> _speaker;  // authored

private:
    void intro(Action callback);
    void showLine(const Text& text, bool cheer);
    void speak(const Text& text, bool cheer);
    void endLine();
    void fadeButton();
    void fadeBackground();
    void fadeBlurb(float fade, Action callback, float fadeTime = 0.5f);
    void setTapScreen(bool shown);
    void callBack();

    // Authored.
    Ref<Object> _container, _mascotContianer;
    Ref<Button> _button;
    Ref<Label> _buttonText, _blurbText, _speakerName;
    Ref<CanvasGroup> _buttonCanvas, _dimBackground;
    Ref<Object> _blurb, _tapScreen;
    Ref<Object> _goOnSign;  // shown when a tap leads on
    bool _setLayerOnStart = true, _fadeBackground = false;
    std::vector<SoundClipPtr> dialogSounds;
    SoundClipPtr _mascotIntroSound, _dialogTextSfx;
    float _introDelay = 1;

    bool _speakerCreated = false, _requiresPrompt = false, _introFlag = false, _blurbFadeIn = false, _cheered = false;
    Action _callback;
    Text _buttonTextString;
    Ref<CanvasGroup> _blurbCanvas;
    size_t _currentSoundIndex = 0;
    Ref<Dialog> _dialog;
};

class SharedMascotDialogLeft : public SharedMascotDialog {
    REGISTERED_CLASS
public:
    void animateOut() override { leaveTo(-1500); }
};

// Mirrors the character, so that he looks into the screen.
class SharedMascotDialogRight : public SharedMascotDialog {
    REGISTERED_CLASS
public:
    void animateOut() override { leaveTo(1500); }
    void setSpeaker(const Text& speaker) override;
};

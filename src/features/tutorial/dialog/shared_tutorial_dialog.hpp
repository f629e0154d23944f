#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/motion/tween.hpp"
#include "engine/scene/component.hpp"
#include "features/tutorial/dialog/i_tutorial_dialog.hpp"
#include "framework/canvas/canvas_manager.hpp"

class AnimationSequenceSkeleton;
class Button;
class CanvasGroup;
class Image;
class Label;
class MascotEntrence;
class SkeletonCharacterAnimation;
class Teletype;

// The speech bubble of the tutorials: somebody's portrait and name, a line that is typed out, perhaps a button and a
// payout. A tap while it types shows the whole line. A `Dialog` step drives it, or a screen by itself:
//   SharedTutorialDialog* bubble = SharedTutorialDialog::Make();
//   bubble->play("default", words, whileAlive(this, [this] { … }), {}, nullptr, nullptr);
// Its kinds (tutorial_dialog_layouts.hpp) bring it in and take it out again; this one just stands there.
class SharedTutorialDialog : public Component, public Zolvane::Tutorial::ITutorialDialog {
    REGISTERED_CLASS
public:
    using Tutorial = Zolvane::Tutorial::Tutorial;
    using Dialog = Zolvane::Tutorial::Dialog;

    static SharedTutorialDialog* Make();  // from "shared/sharedTutorialDialog"
    SharedTutorialDialog* make() { return this; }

    void clear() override;
    virtual void animateOut() {}
    // Comes in once, however often it is asked to; everybody who asked goes on when it is there.
    virtual void intro(Action callback);
    void play(const Text& speaker, const Text& text, Action callback, const Map& dict, Tutorial* parent,
              Dialog* dialog) override;

    Button* tapScreen() const { return _tapScreen.get(); }  // there while a line types
    bool isTextSet();                                       // nothing is typed any more
    void skipStep();                                        // shows the whole line
    void skipDialog();                                      // the step's next line, by the button
    void animatePayout();                                   // flies to the player's purse
    void showGoOnSign(bool show = true);                    // a tap leads on; the steps of a tutorial say it themselves

protected:
    void onCreated() override;
    void onStarted() override;

    // For the kinds: whether it is to come in now, and that it has.
    bool beginIntro(Action callback);
    void endIntro();
    Dialog* dialog() const { return _dialog.get(); }

    // Authored.
    Ref<Object> _container;
    Ref<Button> _tapScreen;
    CanvasManager::Layer layer = CanvasManager::Layer::DoNotDestroy;
    Ref<Image> _speaker;
    Ref<Label> _speakerName;
    Ref<Object> _textParent;
    Ref<Object> _reward;  // shown while a line comes with a payout
    bool _setParent = true;
    Ref<Button> _button;
    Ref<Label> _buttonText;
    Ref<CanvasGroup> _buttonCanvas;
    SoundClipPtr _nextDialogTextSound, _mascotEntranceSound, _mascotExitSound;
    Ref<MascotEntrence> _mascotEntrence;
    Ref<AnimationSequenceSkeleton> _skeletalAnimation;
    Ref<Object> _goOnSign;  // shown when a tap leads on
    float _introDelay = 1;
    bool _introFlag = true;  // it comes in before the first line

private:
    enum class Pace { Authored, Server };
    Teletype* teletype();
    SkeletonCharacterAnimation* character() const;
    void showSpeaker(const Text& speaker, class TieInDataSource& record);
    void moveSpeaker();
    void moveLips(bool move);
    void type(const Text& text, Pace pace, bool cheer);
    void typed();
    void showButton(const Map& dict);

    Ref<Teletype> _teletype;
    bool _speakerCreated = false, _cheered = false;
    Action _currentCallback;
    Tween _buttonFade;
    Ref<Dialog> _dialog;

    enum class Entrance { Outside, Coming, There };
    Entrance _entrance = Entrance::Outside;
    std::vector<Action> _afterIntro;
};

/*
 * Takes one line at a time along one path: play() keeps the step and its callback, fills the bound
 * parts, moves the speaker and has the text typed, the first time after intro(). typed() ends that
 * path, whether the typing runs out, skipStep() cuts it short or there is no Teletype, and hands
 * control back through _currentCallback. The entrance state and _afterIntro are shared with
 * derived kinds, which override intro() and animateOut() and report through beginIntro() and
 * endIntro(). The button takes another way and tells the step directly.
 */
#include "features/tutorial/dialog/shared_tutorial_dialog.hpp"

#include "base/value/convert.hpp"
#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/ml/leaf.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/binding/tie_in_dispatcher.hpp"
#include "display/rules/ml_display.hpp"
#include "display/tokens/chicklet_ml_token2.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/puppet/puppet.hpp"
#include "engine/scene/scene.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/inventory/shared_powerup_display1.hpp"
#include "features/progression/mascot/mascot_entrence.hpp"
#include "features/tutorial/dialog/dialog.hpp"
#include "features/tutorial/dialog/speakers.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "fx/skeleton/animation_sequence_skeleton.hpp"
#include "fx/skeleton/moods.hpp"
#include "fx/skeleton/skeleton_character_animation.hpp"
#include "fx/typing/teletype.hpp"

using Bubble = SharedTutorialDialog;

// The strings are the names by which data reaches these members: a "CallComponentMethod" step, for
// instance, names "animatePayout". Renaming one here breaks whatever refers to it.
const ClassInfo Bubble::info(
    "SharedTutorialDialog", &Component::info, makes<Bubble>(),
    {field("_container", &Bubble::_container), field("_tapScreen", &Bubble::_tapScreen), field("layer", &Bubble::layer),
     field("_speaker", &Bubble::_speaker), field("_speakerName", &Bubble::_speakerName),
     field("_textParent", &Bubble::_textParent), field("_reward", &Bubble::_reward),
     field("_setParent", &Bubble::_setParent), field("_button", &Bubble::_button),
     field("_buttonText", &Bubble::_buttonText), field("_buttonCanvas", &Bubble::_buttonCanvas),
     field("_nextDialogTextSound", &Bubble::_nextDialogTextSound),
     field("_mascotEntranceSound", &Bubble::_mascotEntranceSound), field("_mascotExitSound", &Bubble::_mascotExitSound),
     field("_mascotEntrence", &Bubble::_mascotEntrence), field("_skeletalAnimation", &Bubble::_skeletalAnimation),
     field("_goOnSign", &Bubble::_goOnSign), field("_introDelay", &Bubble::_introDelay),
     field("_introFlag", &Bubble::_introFlag)},
    {method("clear", &Bubble::clear), method("skipStep", &Bubble::skipStep), method("skipDialog", &Bubble::skipDialog),
     method("animatePayout", &Bubble::animatePayout)});

Bubble* Bubble::Make() {
    auto* made = Helpers::Create<Bubble>("shared/sharedTutorialDialog");
    return made ? made->make() : nullptr;
}

void Bubble::onCreated() {
    if (_tapScreen) _tapScreen->object().setActive(false);
    if (_button) _button->object().setActive(false);
    showGoOnSign(false);
}

void Bubble::onStarted() {
    if (_setParent) TransformExtensions::SetCanvasLayer(object(), layer);
}

// Coming in

void Bubble::intro(Action callback) {
    if (beginIntro(std::move(callback))) endIntro();
}

// True only for the first caller, who then has to run the entrance and finish with endIntro(). A
// second caller during Coming is queued and gets false; one who asks when the state is There has
// the callback run at once and also gets false.
bool Bubble::beginIntro(Action callback) {
    if (callback) _afterIntro.push_back(std::move(callback));
    if (_entrance == Entrance::There) endIntro();
    return _entrance == Entrance::Outside && (_entrance = Entrance::Coming, true);
}

void Bubble::endIntro() {
    _entrance = Entrance::There;
    // The list is emptied before the calls, so a callback that asks for intro() again cannot
    // change the vector being walked. As the state is already There, such a request is answered
    // immediately.
    for (const Action& next : std::exchange(_afterIntro, {})) next();
}

// Input and sign go first, so neither stays up during the way out. Removing the object is left to
// animateOut(), which does nothing in this class.
void Bubble::clear() {
    if (_tapScreen) _tapScreen->object().setActive(false);
    showGoOnSign(false);
    animateOut();
}

// A line

void Bubble::play(const Text& speaker, const Text& text, Action callback, const Map& dict, Tutorial*, Dialog* dialog) {
    _dialog = dialog;
    _currentCallback = std::move(callback);
    showGoOnSign(false);

    // The bindings get a copy of the step's values in which the raw payout is replaced by its
    // parsed form. Dispatching has to wait for showSpeaker(), which may still add "speaker" to the
    // record.
    TieInDataSourcePtr record = TieInDataSource::make(dict);
    if (const Value* payout = dict.find("payout")) record->set("payout", Value::box(TabulonML::Make(*payout)));
    if (_reward) _reward->setActive(dict.has("payout"));
    // Portrait and name are set by the first line only; later calls keep them, whatever speaker
    // they pass.
    if (!std::exchange(_speakerCreated, true)) showSpeaker(speaker, *record);
    if (auto* bindings = object().get<TieInDispatcher>()) bindings->dispatch(record);
    moveSpeaker();

    bool cheer = dict.has("cheer");
    // The first line waits for the entrance, so text and cheer are captured by value. Later lines
    // are typed directly, without a new speed and without cheering.
    if (std::exchange(_introFlag, false))
        intro(whileAlive(this, [this, text, cheer] { type(text, Pace::Server, cheer); }));
    else
        type(text, Pace::Authored, false);
    showButton(dict);
}

void Bubble::showSpeaker(const Text& speaker, TieInDataSource& record) {
    TypeRowPtr row = Zolvane::Tutorial::speakerRow(speaker);
    // An unknown speaker yields an empty name, which blanks the label, while the portrait stays as
    // authored.
    if (_speakerName) _speakerName->setText(Zolvane::Tutorial::speakerName(row));
    if (!row) return;
    // Without an image of its own the bubble leaves the sprite to the bindings, under "speaker".
    if (_speaker)
        Helpers::SetContent(_speaker.get(), row->getRaw("sprite"));
    else
        record.set("speaker", row->getRaw("sprite"));
}

Teletype* Bubble::teletype() {
    if (!_teletype) _teletype = object().getBelow<Teletype>();
    return _teletype.get();
}

SkeletonCharacterAnimation* Bubble::character() const {
    return object().getBelow<SkeletonCharacterAnimation>();
}

void Bubble::moveSpeaker() {
    const Dialog::DialogText* line = _dialog ? _dialog->getCurrentDialogText() : nullptr;
    Text clip = line ? clipOfMood(line->dialogData) : Text();
    if (clip.empty()) return;
    // The first match wins: an entrance on the first line, then the skeletal animation, then a
    // character that has the clip. A clip that isn't empty implies a step, since it was read from
    // the step's line, so _dialog needs no second check.
    if (_mascotEntrence && _dialog->isFirstDialog()) {
        _mascotEntrence->setOnEntrenceAnimation(clip);
        if (!_mascotEntrence->animateOnStart()) _mascotEntrence->animateEntrence();
    } else if (_skeletalAnimation) {
        _skeletalAnimation->play(clip, AnimationSequenceSkeleton::PlayType::PlayLoop);
    } else if (SkeletonCharacterAnimation* speaking = character(); speaking && speaking->skeleton()->has(clip)) {
        speaking->playCustom(clip, false, whileAlive(speaking, [speaking] { speaking->playIdle(true); }));
    }
}

// Who makes no gesture moves his lips.
void Bubble::moveLips(bool move) {
    constexpr const char* talking = "talk";
    SkeletonCharacterAnimation* speaking = character();
    if (!speaking || !speaking->skeleton()->has(talking)) return;
    // Only "idle" and "talk" are exchanged for each other. Any other clip is a gesture in progress
    // and is left to finish.
    const Text& now = speaking->skeleton()->clip();
    if (move && now == "idle") speaking->playCustom(talking, true);
    if (!move && now == talking) speaking->playIdle(true);
}

void Bubble::type(const Text& text, Pace pace, bool cheer) {
    Teletype* typing = teletype();
    // Without a Teletype the line counts as finished at once; otherwise the callback would never
    // run and the step would hang.
    if (!typing) return typed();
    if (pace == Pace::Server)
        typing->setSpeed(static_cast<float>(Helpers::settingInt("tutorial_dialog_characters_per_second", 50)));
    if (_tapScreen) _tapScreen->object().setActive(true);
    if (_nextDialogTextSound) SoundPlayer::PlaySoundClip(_nextDialogTextSound);
    typing->play(text, whileAlive(this, [this] { typed(); }));
    // Cheering happens once per bubble and takes the place of the moving lips for that line.
    if (!cheer || std::exchange(_cheered, true)) return moveLips(true);
    if (SkeletonCharacterAnimation* speaking = character(); speaking && speaking->skeleton()->has("excite"))
        speaking->playExciteOnStart();
}

// The line stands there.
void Bubble::typed() {
    moveLips(false);
    if (_tapScreen) _tapScreen->object().setActive(false);
    showGoOnSign(_dialog && _dialog->awaitsTap());
    // The callback is taken out before it runs. It may start the next line, whose new callback
    // must not be wiped afterwards, and a second typed() for the same line finds nothing left to
    // call.
    if (Action done = std::exchange(_currentCallback, {})) done();
}

void Bubble::showGoOnSign(bool show) {
    if (_goOnSign) _goOnSign->setActive(show);
}

bool Bubble::isTextSet() {
    return teletype() && teletype()->isIdle();
}

void Bubble::skipStep() {
    if (!teletype()) return;
    // typed() is called here whether or not endNow() reports the end itself; a double report does
    // no harm, because the callback is spent by the first.
    teletype()->endNow();
    typed();
}

// Its button and what it pays

void Bubble::showButton(const Map& dict) {
    const Value* key = dict.find("button_localization");
    if (!_buttonText || !_button) return;
    // A line without a button leaves a running fade alone, as that fade switches the button off
    // when it completes.
    if (!key && _buttonFade.active()) return;
    _button->object().setActive(key);
    if (!key) return;
    // A new caption can arrive while the button is still fading from the last tap, so the fade is
    // stopped before full opacity is restored.
    _buttonFade.kill();
    if (_buttonCanvas) _buttonCanvas->setAlpha(1);
    _buttonText->setText(StringLocalized(Convert::text(*key)).value());
}

void Bubble::skipDialog() {
    if (_buttonFade.active()) return;  // a second tap
    if (_buttonCanvas)
        _buttonFade = tween::fadeTo(_buttonCanvas, 0, 0.5).onComplete(whileAlive(this, [this] {
            _button->object().setActive(false);
        }));
    // This comes after the fade has started: going on may lead straight to play() and
    // showButton(), which need to see the fade in order to keep or stop it.
    if (_dialog) _dialog->skipTextStep();
}

void Bubble::animatePayout() {
    auto* payout = object().getBelow<MLDisplay>();
    if (!payout) return;
    // The tokens are paid in the callback, after the flight, and items without a token are passed
    // over. The inventory display is reset last, when the amounts have been paid.
    payout->aToB({.callback = whileAlive(payout, [payout] {
                      for (Object* item : payout->chicklets())
                          if (auto* shown = item->get<ChickletMLToken2>(); shown && shown->token())
                              shown->token()->pay();
                      if (Scene::current().findComponent<SharedPowerupDisplay1>())
                          SharedPowerupDisplay1::resetInventoryDisplay();
                  })});
}

/*
 * Gives the speech bubble its ways in and out: sliding from above or below, growing in a free
 * space, fading, or coming with a mascot. Each intro() first asks beginIntro() and, if told to go
 * ahead, has to reach endIntro(), because the first line is typed only then. On the way out the
 * object is destroyed after the movement, not before, so that the player sees it leave. The last
 * kind can also skip the typing and set its text directly.
 */
#include "features/tutorial/dialog/tutorial_dialog_layouts.hpp"

#include "base/text/strings.hpp"
#include "common/audio/sound_player.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/scene/scene.hpp"
#include "engine/text/label.hpp"
#include "features/progression/mascot/mascot_entrence.hpp"
#include "features/tutorial/dialog/dialog.hpp"
#include "framework/root/game.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "room/hall/room_top_bar.hpp"

using Top = SharedTutorialDialogTop;
using Bottom = SharedTutorialDialogBottom;
using Fade = SharedTutorialDialogFade;
using Progression = SharedTutorialDialogProgression;
using Unlock = SharedTutorialDialogProgressionUnlock;

namespace {
void playIfAny(const SoundClipPtr& sound) {
    if (sound) SoundPlayer::PlaySoundClip(sound);
}

// Authors write line breaks as two characters.
Text withLineBreaks(const Text& text) {
    return Strings::replace(text, "\\n", "\n");
}

// How much lower it comes to rest in a round whose cards leave room for it.
float heightBelowCounters() {
    // A place of 40 gives 40 - 15 = 25, so the top bubble rests at -45 - 25 = -70. No counters or
    // no gap gives 0 and the usual -45.
    constexpr float height = 130, usualPlace = 15;
    auto* counters = Scene::current().findComponent<RoomTopBar>();
    float place = counters ? counters->placeInGap(height) : 0;
    return place > 0 ? place - usualPlace : 0;
}
}  // namespace

// From above

const ClassInfo Top::info("SharedTutorialDialogTop", &SharedTutorialDialog::info, makes<Top>(),
                          {field("_checkmark", &Top::_checkmark), field("_collectionTarget", &Top::_collectionTarget)},
                          {method("setCheckActive", &Top::setCheckActive)});

void Top::intro(Action callback) {
    if (!beginIntro(std::move(callback))) return;
    // The resting height is worked out now, while the sequence is being built, not after the wait.
    // With the default delay of 1 the first line starts after about 1.6 seconds.
    Sequence(this)
        .wait(_introDelay)
        .append(tween::moveYTo(_container, -45 - heightBelowCounters(), 0.6).ease(Ease::OutBack))
        .call([this] { endIntro(); });
}

void Top::animateOut() {
    Sequence(this).append(tween::moveYTo(_container, 345, 1)).call([this] { object().destroy(); });
}

void Top::showCollected(int32_t count, int32_t goal) {
    using Mode = PolishingTextTween::AnimationMode;
    if (auto* counter = object().getBelow<PolishingTextTween>()) counter->setValue(count, Mode::Default, {}, 0.25);
    // The checkmark appears when the two are equal, as with 5 of 5, and nothing in this class
    // takes it off again.
    if (count == goal) setCheckActive();
}

void Top::setCheckActive() {
    if (_checkmark) _checkmark->setActive(true);
}

const ClassInfo SharedTutorialTip::info("SharedTutorialTip", &Top::info, makes<SharedTutorialTip>(),
                                        {field("_medal", &SharedTutorialTip::_medal),
                                         field("_words", &SharedTutorialTip::_words)});

void SharedTutorialTip::intro(Action callback) {
    auto* counters = Scene::current().findComponent<RoomTopBar>();
    // Remembered because animateOut() must match the entrance: a tip that grew beside the counters
    // shrinks, one that slid in from above slides back.
    _beside = counters && counters->freeBelow();
    if (!_beside) return Top::intro(std::move(callback));
    if (!beginIntro(std::move(callback))) return;
    // Scaled to nothing before the wait, so that it isn't seen at its authored place during the
    // delay.
    _container->setScale(0);
    Sequence(this)
        .wait(_introDelay)
        .call([this, counters = Ref(counters)] {
            // The free space is asked for again after the delay, as the counters may have moved or
            // gone since the decision was made.
            if (counters) standIn(counters->freeBelow().value_or(Rect{}));
        })
        .append(tween::scaleTo(_container, 1, 0.35).ease(Ease::OutBack))
        .call([this] { endIntro(); });
}

// Its speaker sits on the upper edge, and the words have the whole width.
void SharedTutorialTip::standIn(const Rect& free) {
    constexpr float margin = 14, mostHeight = 320;
    // The free rectangle is in world units and the size in the parent's, so its corners are
    // converted first. A room of 400 by 500 gives 386 by 320, the height being capped; at 400 by
    // 300 it is 386 by 244.
    Vec2 room = _container->parent()->toLocal(free.end()) - _container->parent()->toLocal(free.position());
    _container->setAnchor({0.5f, 0.5f});
    // With the pivot in the middle, placing the container at the centre of the free space centres
    // it there.
    _container->setPivot({0.5f, 0.5f});
    _container->setSize({room.x - margin, std::min(mostHeight, room.y - 4 * margin)});
    _container->setWorldPosition(free.centre());
    _medal->parent()->stretch();
    _medal->setAnchor({0.5f, 1});
    _medal->setAnchoredPosition({});
    _words->setOffsetMin({20, 20});
    // The wider inset at the top, 66 against 20 on the other sides, leaves room for the medal on
    // the upper edge.
    _words->setOffsetMax({-20, -66});
}

void SharedTutorialTip::animateOut() {
    if (!_beside) return Top::animateOut();
    Sequence(this).append(tween::scaleTo(_container, 0, 0.25).ease(Ease::InBack)).call([this] { object().destroy(); });
}

// From below

const ClassInfo Bottom::info("SharedTutorialDialogBottom", &SharedTutorialDialog::info, makes<Bottom>());

void Bottom::intro(Action callback) {
    if (!beginIntro(std::move(callback))) return;
    // Typing waits for the end of this sequence: the delay plus 0.6 seconds of sliding.
    Sequence(this).wait(_introDelay).append(tween::moveYTo(_container, 96, 0.6).ease(Ease::OutBack)).call([this] {
        endIntro();
    });
}

void Bottom::animateOut() {
    if (!_container) return;
    Sequence(this).append(tween::moveYTo(_container, -540, 1)).call([this] { object().destroy(); });
}

// Out of the air

const ClassInfo Fade::info("SharedTutorialDialogFade", &SharedTutorialDialog::info, makes<Fade>(),
                           {field("_canvasGroup", &Fade::_canvasGroup)});

void Fade::intro(Action callback) {
    if (!beginIntro(std::move(callback))) return;
    // The slowest of the plain entrances: with the default delay of 1 the first line starts after
    // about two seconds.
    Sequence(this).wait(_introDelay).append(tween::fadeTo(_canvasGroup, 1, 1).ease(Ease::Linear)).call([this] {
        endIntro();
    });
}

void Fade::animateOut() {
    if (!_canvasGroup) return;
    Sequence(this).append(tween::fadeTo(_canvasGroup, 0, 1)).call([this] { object().destroy(); });
}

// With the speaker himself

const ClassInfo Progression::info(
    "SharedTutorialDialogProgression", &SharedTutorialDialog::info, makes<Progression>(),
    {field("_mascotDefault", &Progression::_mascotDefault), field("_storyIntroSound", &Progression::_storyIntroSound),
     field("_buttonRect", &Progression::_buttonRect), field("_dialogNextIndicator", &Progression::_dialogNextIndicator),
     field("_mascotOffPosition", &Progression::_mascotOffPosition), field("_showTapNext", &Progression::_showTapNext)},
    {method("setTextParent", &Progression::setTextParent),
     method("handleIntroComplete", &Progression::handleIntroComplete)});

void Progression::onCreated() {
    SharedTutorialDialog::onCreated();
    // The text stays invisible until setTextParent() lets it grow during the entrance.
    if (_textParent) _textParent->setScale(0);
    // Swings between its authored x and 5 to the left, half a second each way, without end.
    if (_dialogNextIndicator)
        tween::moveXTo(_dialogNextIndicator, _dialogNextIndicator->anchoredPosition().x - 5, 0.5).loops(-1, Loop::Yoyo);
    // With a mascot entrance this is what removes the bubble: animateOut() only starts the exit
    // and leaves the destroying to this handler.
    if (_mascotEntrence) _mascotEntrence->exitComplete.add(this, [this] { object().destroy(); });
}

void Progression::play(const Text& speaker, const Text& text, Action callback, const Map& dict, Tutorial* parent,
                       Dialog* dialog) {
    showSigns(dict, dialog);
    // Line breaks are converted only for a step that carries "set_text"; other texts pass
    // unchanged.
    SharedTutorialDialog::play(speaker, dict.has("set_text") ? withLineBreaks(text) : text, std::move(callback), dict,
                               parent, dialog);
}

void Progression::showSigns(const Map& dict, const Dialog* dialog) {
    if (!_dialogNextIndicator) return;
    bool final = dialog && dialog->isFinalDialog();
    // On the final line the indicator goes only if the step asks for it with
    // "ignore_indicator_on_final". Without a step no line counts as final, so _showTapNext alone
    // decides.
    _dialogNextIndicator->setActive(_showTapNext && !(final && dict.has("ignore_indicator_on_final")));
    if (final && _buttonRect) tween::moveTo(_buttonRect, {}, 0.5);
}

void Progression::intro(Action callback) {
    if (!beginIntro(std::move(callback))) return;
    // There are three ways in. A mascot entrance reports its own end through the event; a plain
    // mascot slides to its place, and its sounds play on arrival; with neither, the bubble is
    // ready at once. play() may already have started the entrance in moveSpeaker(), so the event
    // has to come later than that call for this handler to hear it.
    if (_mascotEntrence) {
        _mascotEntrence->entranceComplete.add(this, &Progression::handleIntroComplete);
    } else if (_mascotDefault) {
        Sequence(this).append(tween::moveTo(_mascotDefault, {}, 0.5)).call([this] {
            playIfAny(_mascotEntranceSound);
            playIfAny(_storyIntroSound);
            endIntro();
        });
    } else {
        handleIntroComplete();
    }
    // Here the text grows while the mascot is still sliding; after a mascot entrance it also grows
    // on completion.
    if (_mascotDefault) setTextParent();
}

void Progression::handleIntroComplete() {
    setTextParent();
    endIntro();
}

void Progression::setTextParent() {
    if (!_textParent) return;
    tween::scaleTo(_textParent, 1, 0.25).ease(AnimationCurveLibrary::GetCurve(AnimationEase::EaseInOutElastic2));
}

void Progression::animateOut() {
    if (_mascotEntrence) {
        // The text shrinks first and the mascot leaves after it; the object lives on until
        // exitComplete.
        Sequence(this)
            .append(tween::scaleTo(_textParent, 0, 0.25).ease(AnimationCurveLibrary::GetCurve(AnimationEase::EaseIn1)))
            .call([this] {
                _mascotEntrence->animateExit();
                playIfAny(_mascotExitSound);
            });
    } else if (_mascotDefault) {
        // Hung on the mascot with its world placement kept, the text travels out with him instead
        // of staying behind or jumping.
        if (_textParent) _textParent->setParent(_mascotDefault.get(), Placement::KeepWorld);
        playIfAny(_mascotExitSound);
        Sequence(this).append(tween::moveTo(_mascotDefault, _mascotOffPosition, 0.5)).call([this] {
            object().destroy();
        });
    }
}

// Lines that stand there at once

const ClassInfo Unlock::info("SharedTutorialDialogProgressionUnlock", &Progression::info, makes<Unlock>(),
                             {field("_text", &Unlock::_text), field("_textDelay", &Unlock::_textDelay),
                              field("_baseTextColor", &Unlock::_baseTextColor)},
                             {method("manualClose", &Unlock::manualClose)});

void Unlock::intro(Action callback) {
    if (beginIntro(std::move(callback))) Sequence(this).call([this] { endIntro(); });
}

void Unlock::play(const Text& speaker, const Text& text, Action callback, const Map& dict, Tutorial* parent,
                  Dialog* dialog) {
    // The text has to grow here as well, because a "set_text" line never reaches intro().
    setTextParent();
    if (dict.has("set_text_color") && _text) _text->setColour(_baseTextColor);
    // Only lines without "set_text" take the usual path of speaker, bindings, typing and button.
    // The others replace the label's text at once and touch none of these, though the colour above
    // applies to both.
    if (!dict.has("set_text")) return Progression::play(speaker, text, std::move(callback), dict, parent, dialog);
    if (_text) _text->setText(withLineBreaks(text));
    // The callback goes to the game's timer and not into _currentCallback, so skipStep() cannot
    // bring it forward.
    Game::DelayedCallback(std::move(callback), _textDelay);
}

void Unlock::setTextParent() {
    if (_textParent) tween::scaleTo(_textParent, 1, 0.25).ease(AnimationCurveLibrary::GetCurve(AnimationEase::EaseIn1));
}

// Goes at once, without the exit movement or its sound.
void Unlock::manualClose() {
    object().destroy();
}

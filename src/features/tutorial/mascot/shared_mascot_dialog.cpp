#include "features/tutorial/mascot/shared_mascot_dialog.hpp"

#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "common/audio/sound_player.hpp"
#include "common/audio/voice_player.hpp"
#include "common/content/content_slot.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "display/binding/tie_in_dispatcher.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/tutorial/dialog/dialog.hpp"
#include "features/tutorial/dialog/speakers.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/root/game.hpp"
#include "fx/skeleton/skeleton_character_animation.hpp"
#include "fx/typing/teletype.hpp"

using Mascot = SharedMascotDialog;
using MascotLeft = SharedMascotDialogLeft;
using MascotRight = SharedMascotDialogRight;

const ClassInfo Mascot::info(
    "SharedMascotDialog", &Component::info, {},
    {field("_container", &Mascot::_container), field("_mascotContianer", &Mascot::_mascotContianer),
     field("_button", &Mascot::_button), field("_buttonText", &Mascot::_buttonText),
     field("_blurbText", &Mascot::_blurbText), field("_buttonCanvas", &Mascot::_buttonCanvas),
     field("_dimBackground", &Mascot::_dimBackground), field("_blurb", &Mascot::_blurb),
     field("_tapScreen", &Mascot::_tapScreen), field("_goOnSign", &Mascot::_goOnSign),
     field("_setLayerOnStart", &Mascot::_setLayerOnStart), field("_fadeBackground", &Mascot::_fadeBackground),
     field("_speaker", &Mascot::_speaker), field("_speakerName", &Mascot::_speakerName),
     field("dialogSounds", &Mascot::dialogSounds), field("_mascotIntroSound", &Mascot::_mascotIntroSound),
     field("_dialogTextSfx", &Mascot::_dialogTextSfx), field("_introDelay", &Mascot::_introDelay)},
    {method("process", &Mascot::process), method("tapButton", &Mascot::tapButton), method("toLobby", &Mascot::toLobby),
     method("skipStep", &Mascot::skipStep), method("clearText", &Mascot::clearText),
     method("setTextBubble", &Mascot::setTextBubble), method("removeDialog", &Mascot::removeDialog)});
const ClassInfo MascotLeft::info("SharedMascotDialogLeft", &Mascot::info, makes<MascotLeft>());
const ClassInfo MascotRight::info("SharedMascotDialogRight", &Mascot::info, makes<MascotRight>());

namespace {
PerWorld<bool> PlayedSFX;  // the first of a run is announced
}

Mascot* Mascot::Make() {
    auto* made = Helpers::Create<Mascot>("shared/SharedMascotDialog");
    return made ? made->make() : nullptr;
}

void Mascot::onCreated() {
    (*OnMascotDialogCreated)(*this);
    if (_setLayerOnStart) TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::DoNotDestroy);
    _blurb->setActive(false);
    setTapScreen(false);
}

// A line

void Mascot::play(const Text& speaker, const Text& text, Action callback, const Map& dict, Tutorial*, Dialog* dialog) {
    _dialog = dialog;
    _callback = std::move(callback);
    _blurb->setActive(true);
    if (_goOnSign) _goOnSign->setActive(false);
    if (!_introFlag) {
        _blurbCanvas = _blurb->get<CanvasGroup>();
        _blurbCanvas ? _blurbCanvas->setAlpha(0) : void(_blurbFadeIn = true);
    }
    setSpeaker(speaker == "default" ? "1" : speaker);
    if (auto* bindings = object().get<TieInDispatcher>()) bindings->dispatch(TieInDataSource::make(dict));
    if (_buttonText) _buttonTextString = _buttonText->text();

    Action line = whileAlive(this, [this, text, cheer = dict.has("cheer")] { showLine(text, cheer); });
    std::exchange(_introFlag, true) ? line() : intro(std::move(line));
}

void Mascot::setSpeaker(const Text& speaker) {
    if (std::exchange(_speakerCreated, true)) return;
    TypeRowPtr row = Zolvane::Tutorial::speakerRow(speaker);
    if (row && _speaker) Helpers::SetContent(_speaker.get(), row->getRaw("sprite"));
    if (_speakerName) _speakerName->setText(Zolvane::Tutorial::speakerName(row));
}

void MascotRight::setSpeaker(const Text& speaker) {
    if (_speaker) _speaker->object().setScale({-std::abs(_speaker->object().scale().x), _speaker->object().scale().y});
    SharedMascotDialog::setSpeaker(speaker);
}

void Mascot::intro(Action callback) {
    if (_fadeBackground) fadeBackground();
    Sequence(this)
        .wait(_introDelay)
        .call([this] {
            if (!std::exchange(*PlayedSFX, true) && _mascotIntroSound) SoundPlayer::PlaySoundClip(_mascotIntroSound);
        })
        .append(tween::moveXTo(_container, 0, 0.6).ease(Ease::OutBack))
        .call(std::move(callback));
}

void Mascot::showLine(const Text& text, bool cheer) {
    if (_blurbText && Strings::trim(text).empty()) {
        Action end = whileAlive(this, [this] { endLine(); });
        return std::exchange(_blurbFadeIn, false) ? fadeBlurb(0, std::move(end)) : end();
    }
    if (std::exchange(_blurbFadeIn, true)) return speak(text, cheer);
    clearText();
    fadeBlurb(1, whileAlive(this, [this, text, cheer] { speak(text, cheer); }));
}

void Mascot::speak(const Text& text, bool cheer) {
    if (_currentSoundIndex < dialogSounds.size() && dialogSounds[_currentSoundIndex]) {
        VoicePlayer::PlayVoice(dialogSounds[_currentSoundIndex]);
        _currentSoundIndex = (_currentSoundIndex + 1) % dialogSounds.size();
    } else if (_dialogTextSfx) {
        SoundPlayer::PlaySoundClip(_dialogTextSfx);
    }
    setTapScreen(true);
    if (auto* typing = object().getBelow<Teletype>())
        typing->play(text, whileAlive(this, [this] { endLine(); }));
    else {
        if (_blurbText) _blurbText->setText(text);
        endLine();
    }
    if (!cheer || std::exchange(_cheered, true)) return;
    if (auto* character = object().getBelow<SkeletonCharacterAnimation>()) character->playExciteOnStart();
}

void Mascot::endLine() {
    _requiresPrompt ? (setTapScreen(false), fadeButton()) : callBack();
}

void Mascot::callBack() {
    setTapScreen(false);
    if (_goOnSign) _goOnSign->setActive(_dialog && _dialog->awaitsTap());
    if (Action done = std::exchange(_callback, {})) done();
}

void Mascot::skipStep() {
    auto* typing = object().getBelow<Teletype>();
    if (!typing) return;
    typing->endNow();
    callBack();
}

// Its button

void Mascot::process(const Value& data) {
    _requiresPrompt = Convert::integer32(data).value_or(0) == 1;
}

void Mascot::fadeButton() {
    if (_buttonCanvas) tween::fadeTo(_buttonCanvas, 1, 1);
    if (_button) _button->setInteractable(true);
}

void Mascot::tapButton() {
    if (_button) _button->setInteractable(false);
    if (_buttonCanvas)
        tween::fadeTo(_buttonCanvas, 0, 1).onComplete(whileAlive(this, [this] {
            if (_buttonText) _buttonText->setText(_buttonTextString);
        }));
    callBack();
}

void Mascot::toLobby() {
    tapButton();
    Game::loadContext(User::getLobbyContext());
}

// Its parts

void Mascot::fadeBackground() {
    if (_dimBackground) tween::fadeTo(_dimBackground, 1, 1);
}

void Mascot::fadeBlurb(float fade, Action callback, float fadeTime) {
    if (!_blurbCanvas) return callback ? callback() : void();
    tween::fadeTo(_blurbCanvas, fade, fadeTime).onComplete(std::move(callback));
}

void Mascot::setTapScreen(bool shown) {
    if (_tapScreen) _tapScreen->setActive(shown);
}

void Mascot::clearText() {
    if (_blurbText) _blurbText->setText("");
}

void Mascot::setTextBubble(Object* mascot) {
    Object* anchor = mascot ? mascot->child(Helpers::settingString(387)) : nullptr;
    if (!anchor) return;
    _blurb->setParent(anchor);
    _blurb->setAnchoredPosition({});
}

// Leaving

void Mascot::leaveTo(float x) {
    setTapScreen(false);
    Sequence(this).append(tween::moveXTo(_container, x, 1)).call([this] { object().destroy(); });
}

void Mascot::removeDialog() {
    if (_dialog) _dialog->skipDialogNextAction();
    _callback = {};
    object().destroy();
}

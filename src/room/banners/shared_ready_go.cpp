#include "room/banners/shared_ready_go.hpp"

#include "base/text/characters.hpp"
#include "base/text/elements.hpp"
#include "bingo/room/bingo_information.hpp"
#include "common/audio/sound_player.hpp"
#include "common/audio/voice_player.hpp"
#include "common/localization/localizations.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/root/game.hpp"
#include "fx/skeleton/skeleton_animation_controller.hpp"
#include "room/banners/chicklet_animated_letter.hpp"
#include "room/hall/modal_bingo_room.hpp"

const ClassInfo SharedReadyGo::info(
    "SharedReadyGo", &Component::info, makes<SharedReadyGo>(),
    {field("_readyStartSize", &SharedReadyGo::_readyStartSize), field("_easeOnScreen", &SharedReadyGo::_easeOnScreen),
     field("_easeOffScreen", &SharedReadyGo::_easeOffScreen), field("_glintMoveSpeed", &SharedReadyGo::_glintMoveSpeed),
     field("_intervalEnd", &SharedReadyGo::_intervalEnd), field("_trayReady2", &SharedReadyGo::_trayReady2),
     field("_goText", &SharedReadyGo::_goText), field("_goCanvas", &SharedReadyGo::_goCanvas),
     field("_readyCanvas", &SharedReadyGo::_readyCanvas), field("_burstCanvas", &SharedReadyGo::_burstCanvas),
     field("_rootCanvas", &SharedReadyGo::_rootCanvas), field("_goWhiteImage", &SharedReadyGo::_goWhiteImage),
     field("_circlePop", &SharedReadyGo::_circlePop), field("glint", &SharedReadyGo::glint),
     field("_glintTravelStart", &SharedReadyGo::_glintTravelStart),
     field("_glintTravelTarget", &SharedReadyGo::_glintTravelTarget), field("_readySound", &SharedReadyGo::_readySound),
     field("_goSound", &SharedReadyGo::_goSound)},
    {method("pauseGo", &SharedReadyGo::pauseGo), method("unpauseGo", &SharedReadyGo::unpauseGo)});

SharedReadyGo* SharedReadyGo::Make(ModalBingoRoom* room, Action doneCallback) {
    auto* banner = Helpers::Create<SharedReadyGo>("shared/sharedReadyGo");
    return banner ? banner->make(room, std::move(doneCallback)) : nullptr;
}

SharedReadyGo* SharedReadyGo::make(ModalBingoRoom* room, Action doneCallback) {
    _room = room;
    _doneCallback = std::move(doneCallback);
    if (Game::Me() && Game::Me()->fastMode()) _glintMoveSpeed = _intervalEnd = 0.5;
    // From a menu of developers it must be seen above the dialogs.
    TransformExtensions::SetCanvasLayer(object(), room ? CanvasManager::Layer::UI : CanvasManager::Layer::TopMost);
    return this;
}

void SharedReadyGo::onStarted() {
    setUp();
    popInReady();
}

void SharedReadyGo::setUp() {
    TypeRowPtr media =
        _room && _room->bingoInfo() ? _room->bingoInfo()->bingoRoomSettings()->bingoRoomMedia() : nullptr;
    Text material = media && media->hasColumn("game_starting_font") ? media->getString("game_starting_font") : Text();

    std::string word = Characters::upper(StringLocalized("ready").value());
    for (std::string_view rest = word; !rest.empty();) {
        auto* letter = _trayReady2->addDefaultChicklet<ChickletAnimatedLetter>();
        if (!letter) break;
        letter->initLetter(Elements::next(rest));
        if (!material.empty()) letter->setFontMaterial(material);
        Object& own = glint->copy(_glintTravelStart.get());
        own.setActive(true);
        letter->setGlintToParent(own);
        _readyLetters.push_back(letter);
    }
    // All are as large as the word's length allows.
    for (auto& letter : _readyLetters)
        letter->updateMaxTextSize(
            std::min(letter->object().height() - 40,
                     _trayReady2->object().width() * 1.35f / static_cast<float>(_readyLetters.size())));

    _trayReady2->object().setRotation(-5);
    _trayReady2->object().setScale(_readyStartSize);
    _readyCanvas->setAlpha(0);
    if (!material.empty()) _goText->setFontMaterial(material);
    _goText->setText(StringLocalized("go").value());
    _goCanvas->object().setScale(0);
    _goCanvas->setAlpha(1);
}

void SharedReadyGo::say(const Text& word, const Text& ownVoices, const Text& sound) const {
    bool own = !ownVoices.empty() && Localizations2::MyLanguageCode() == "en";
    VoicePlayer::PlayLocalizedVoiceFromAssetBundle(own ? ownVoices : Text("voices"), word);
    if (!sound.empty()) SoundPlayer::PlaySound(sound);
}

void SharedReadyGo::popInReady() {
    say("ready", _room ? _room->readySfxBundle() : Text(), _readySound);
    const Easing &on = AnimationCurveLibrary::GetCurve(_easeOnScreen),
                 &off = AnimationCurveLibrary::GetCurve(_easeOffScreen);
    Object& word = _trayReady2->object();

    Sequence sequence(this);
    sequence.append(tween::turnTo(word, 10, 0.5))
        .join(tween::scaleTo(word, 1, 0.25).ease(on))
        .join(tween::fadeTo(_readyCanvas.get(), 1, 0.25))
        .join(tween::fadeTo(_rootCanvas.get(), 1, 0.25).from(0.f));
    // Each letter shows its own part of the one light that runs along the word.
    auto shine = [this](float share) {
        Vec2 at = mix(_glintTravelStart->worldPosition(), _glintTravelTarget->worldPosition(), share);
        for (auto& letter : _readyLetters) letter->moveGlintTo(at);
    };
    sequence.append(tween::between(this, 0.f, 1, _glintMoveSpeed, shine).ease(Ease::Linear));
    sequence.append(tween::turnTo(word, 45, 0.25).ease(off)).join(tween::scaleTo(word, 0, 0.25).ease(off));
    for (auto& letter : _readyLetters)
        sequence.join(tween::turnTo(letter->object(), -90, 0.25).ease(off)).join(letter->fadeWhite(0.25));
    sequence.onComplete([this] {
        _readyDone = true;
        if (!_pauseGo) playGo();
    });
}

void SharedReadyGo::unpauseGo() {
    if (std::exchange(_pauseGo, false) && _readyDone) playGo();
}

void SharedReadyGo::playGo() {
    say("go", _room ? _room->goSfxBundle() : Text(), _goSound);
    const Easing &on = AnimationCurveLibrary::GetCurve(_easeOnScreen),
                 &off = AnimationCurveLibrary::GetCurve(_easeOffScreen);
    _circlePop->object().setActive(true);
    _circlePop->playCustom("large", false);

    Sequence(this)
        .append(tween::fadeTo(_burstCanvas.get(), 1, 0.25))
        .join(tween::fadeTo(_goWhiteImage.get(), 0, 0.5).from(1.f).ease(on))
        .join(tween::scaleTo(_goCanvas->object(), 1, 0.5).ease(on))
        .join(tween::turnTo(_goCanvas->object(), 10, 0.5))
        .wait(_intervalEnd)
        .append(tween::scaleTo(_burstCanvas->object(), 0, 0.25).ease(off))
        .join(tween::scaleTo(_goCanvas->object(), 0, 0.25).ease(off))
        .append(tween::fadeTo(_rootCanvas.get(), 0, 0.2))
        .onComplete([this] {
            object().destroy();
            if (_doneCallback) _doneCallback();
        });
}

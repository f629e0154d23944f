/*
 * Turns paths, packs and called balls into speech. Each request ends in the PlayVoice that takes a
 * clip, which puts it into the one shared pool. BingoHallVoice chooses a pack when a room is
 * created and hands it to CallBall with each ball. Ducking is separate: it only moves the mixer
 * between two states, and nothing here ducks by itself when a voice plays.
 */
#include "common/audio/voice_player.hpp"

#include "base/log/log.hpp"
#include "base/time/random.hpp"
#include "base/value/convert.hpp"
#include "common/game/deferred.hpp"
#include "common/game/session.hpp"
#include "common/localization/localizations.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "data/user/user.hpp"
#include "framework/builders/bingo_hall_invoker.hpp"
#include "framework/dialogs/mono_modal.hpp"

const ClassInfo VoicePlayer::info("VoicePlayer", &Component::info, makes<VoicePlayer>(),
                                  {field("_soundFileLocation", &VoicePlayer::_soundFileLocation),
                                   field("_group", &VoicePlayer::_group), field("_pool", &VoicePlayer::_pool)});
const ClassInfo BingoHallVoice::info("BingoHallVoice", &Component::info, makes<BingoHallVoice>());

void VoicePlayer::PlayVoice(const SoundClipPtr& audioClip, HowToPlay how) {
    // The loaders below pass on what they found, even none, so a missing clip ends here and its
    // callback with it.
    if (!audioClip || Mute()) return;
    Singleton()->_pool.play(audioClip, std::move(how), {.group = Singleton()->_group.string(), .priority = 3});
}
void VoicePlayer::PlayVoice(const Text& path, HowToPlay how) {
    // Asked before the search, so that a muted game neither looks for the clip nor logs that it is
    // missing.
    if (Mute()) return;
    std::string name = Singleton()->_soundFileLocation.string() + path.string();
    SoundClipPtr clip = Sound::current().find(name);
    if (!clip) Log::error("Could not load the sound effect: " + name);
    PlayVoice(clip, std::move(how));
}
void VoicePlayer::PlayVoiceFromAssetBundle(const Text& bundle, const Text& path, HowToPlay how) {
    if (!Mute()) PlayVoice(SoundPool::clipFrom(bundle, path), std::move(how));
}
void VoicePlayer::PlayLocalizedVoiceFromAssetBundle(const Text& bundle, const Text& path, HowToPlay how,
                                                    bool fallbackEnglish) {
    Text own = bundle.string() + "_" + Localizations2::MyLanguageCode().string();
    // The test is for this one clip, not for the whole pack: if "voices_de" lacks a single word,
    // just that word comes from "voices_en".
    if (fallbackEnglish && !AssetBundleLoader::LoadObjectFromBundle(own, path)) own = bundle.string() + "_en";
    PlayVoiceFromAssetBundle(own, path, std::move(how));
}

void VoicePlayer::CallBall(const Text& bundle, std::string_view letter, int number) {
    std::string word = std::to_string(number);
    // The upper end is excluded, so this draws 1 or 2: ball 42 asks for "42-1" or "42-2". In other
    // languages it is plain "42".
    if (Localizations2::MyLanguageCode() == "en") word += Random::current().integer(1, 3) == 1 ? "-1" : "-2";
    // Captures copies, since it runs after CallBall has returned. It hangs on the letter's clip:
    // when that is missing, the number is not spoken either.
    Action then = [bundle, word] { PlayLocalizedVoiceFromAssetBundle(bundle, word, {.force = true}); };
    PlayLocalizedVoiceFromAssetBundle(bundle, letter, {.force = true, .callback = std::move(then)});
}

void VoicePlayer::DuckAudio(double fadeOutTime) {
    if (!Mute()) Sound::current().mixer().transitionTo("VoicesCalled", fadeOutTime);
}
void VoicePlayer::UnDuckAudio(double fadeInTime) {
    // Unlike DuckAudio this does not ask about mute, so the mixer also returns when the player
    // mutes the voices in between.
    if (SingletonExists()) Sound::current().mixer().transitionTo("BaseGame", fadeInTime);
}
void VoicePlayer::DuckAudioForDuration(double time, double fadeTime) {
    if (!SingletonExists()) return;
    DuckAudio(fadeTime);
    Game::DelayedCallback([fadeTime] { UnDuckAudio(fadeTime); }, time);
}

void BingoHallVoice::onCreated() {
    if (auto* hall = object().get<BingoHallInvoker>()) hall->onRoomCreated.add(this, &BingoHallVoice::roomCreated);
}

// An English room can have a caller of its own, which its template names.
void BingoHallVoice::roomCreated(MonoModal& room) {
    const Field* own = room.classInfo()->field("_ballCallSfxBundle");
    if (!own) Log::missing("field", std::string(room.classInfo()->name()) + "._ballCallSfxBundle");
    // Worked out anew for each room, so that one room's caller does not stay for the next. A
    // missing field, another language or an empty name all lead to "voices".
    Text voices = own && Localizations2::MyLanguageCode() == "en" ? Convert::text(own->write(&room)) : Text();
    _voices = voices.empty() ? Text("voices") : voices;
}

void BingoHallVoice::playBallCalled(std::string_view letter, int number) {
    // Without a signed-in user the ball is still called; only fast mode keeps it silent.
    if (!Game::Me() || !Game::Me()->fastMode()) VoicePlayer::CallBall(_voices, letter, number);
}

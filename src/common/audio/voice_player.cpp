#include "common/audio/voice_player.hpp"

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/time/random.hpp"
#include "base/value/convert.hpp"
#include "common/game/deferred.hpp"
#include "common/game/session.hpp"
#include "common/localization/localizations.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "data/user/user.hpp"
#include "engine/files/settings.hpp"
#include "engine/scene/object.hpp"
#include "framework/builders/bingo_hall_invoker.hpp"
#include "framework/dialogs/mono_modal.hpp"

const ClassInfo VoicePlayer::info("VoicePlayer", &Component::info, makes<VoicePlayer>(),
                                  {field("_soundFileLocation", &VoicePlayer::_soundFileLocation),
                                   field("_group", &VoicePlayer::_group), field("_pool", &VoicePlayer::_pool)});
const ClassInfo BingoHallVoice::info("BingoHallVoice", &Component::info, makes<BingoHallVoice>());

namespace {
PerWorld<Ref<VoicePlayer>> voicePlayer;

void missing(const std::string& name) {
    Log::error("Could not load the sound effect: " + name);
}
}  // namespace

VoicePlayer* VoicePlayer::Singleton() {
    return voicePlayer->get();
}

void VoicePlayer::onCreated() {
    if (*voicePlayer) return object().destroy();  // each screen's scene brings another one
    *voicePlayer = this;
    object().survive();
}

bool VoicePlayer::Mute() {
    return !*voicePlayer || Settings::current().integer("voicesMuted") == 1;
}
void VoicePlayer::setMute(bool mute) {
    if (*voicePlayer && mute != Mute()) Settings::current().set("voicesMuted", mute);
}

void VoicePlayer::PlayVoice(const SoundClipPtr& audioClip, float volume, float pitch, bool forcePlay, Action callback) {
    if (!audioClip || Mute()) return;
    SoundOptions options{.volume = volume, .pitch = pitch, .group = (*voicePlayer)->_group.string(), .priority = 3};
    (*voicePlayer)->_pool.play(audioClip, std::move(options), forcePlay, std::move(callback));
}
void VoicePlayer::PlayVoice(const Text& path, float volume, float pitch, bool forcePlay, Action callback) {
    if (Mute()) return;
    std::string name = (*voicePlayer)->_soundFileLocation.string() + path.string();
    SoundClipPtr clip = Sound::current().find(name);
    if (!clip) missing(name);
    PlayVoice(clip, volume, pitch, forcePlay, std::move(callback));
}
void VoicePlayer::PlayVoiceFromAssetBundle(const Text& bundle, const Text& path, float volume, float pitch,
                                           bool forcePlay, Action callback) {
    if (Mute()) return;
    SoundClipPtr clip = AssetBundleLoader::LoadObjectFromBundle(bundle, path);
    if (!clip) missing(bundle.string() + "/" + path.string());
    PlayVoice(clip, volume, pitch, forcePlay, std::move(callback));
}
void VoicePlayer::PlayLocalizedVoiceFromAssetBundle(const Text& bundle, const Text& path, float volume, float pitch,
                                                    bool forcePlay, bool fallbackEnglish, Action callback) {
    Text own = bundle.string() + "_" + Localizations2::MyLanguageCode().string();
    if (fallbackEnglish && !AssetBundleLoader::LoadObjectFromBundle(own, path)) own = bundle.string() + "_en";
    PlayVoiceFromAssetBundle(own, path, volume, pitch, forcePlay, std::move(callback));
}

void VoicePlayer::DuckAudio(double fadeOutTime) {
    if (!Mute()) Sound::current().mixer().transitionTo("VoicesCalled", fadeOutTime);
}
void VoicePlayer::UnDuckAudio(double fadeInTime) {
    if (*voicePlayer) Sound::current().mixer().transitionTo("BaseGame", fadeInTime);
}
void VoicePlayer::DuckAudioForDuration(double time, double fadeTime) {
    if (!*voicePlayer) return;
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
    Text voices = own && Localizations2::MyLanguageCode() == "en" ? Convert::text(own->write(&room)) : Text();
    _voices = voices.empty() ? Text("voices") : voices;
}

void BingoHallVoice::playBallCalled(std::string_view letter, int number) {
    if (Game::Me() && Game::Me()->fastMode()) return;
    std::string word = std::to_string(number);
    if (Localizations2::MyLanguageCode() == "en") word += Random::current().integer(1, 3) == 1 ? "-1" : "-2";
    VoicePlayer::PlayLocalizedVoiceFromAssetBundle(_voices, letter, 1, 1, true, true, [voices = _voices, word] {
        VoicePlayer::PlayLocalizedVoiceFromAssetBundle(voices, word, 1, 1, true);
    });
}

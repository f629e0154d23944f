/*
 * Plays sound effects through one pool that belongs to the single SoundPlayer. The static
 * functions turn a path, a table key or a place in a bundle into a clip and pass it to
 * SoundPlayer::play, which picks the mixer group and the rank in the pool. A priority sound that
 * ends by itself also makes the music step back through leadFor, with _leadsUntil shared between
 * overlapping ones. When mute or without a player, they return an empty Source or do nothing.
 */
#include "common/audio/sound_player.hpp"

#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "base/time/random.hpp"
#include "base/value/json.hpp"
#include "common/templates/template_source.hpp"
#include "data/types/type_select.hpp"

const ClassInfo SoundPlayer::info("SoundPlayer", &Component::info, makes<SoundPlayer>(),
                                  {field("_audioFileLocation", &SoundPlayer::_audioFileLocation),
                                   field("_normalGroup", &SoundPlayer::_normalGroup),
                                   field("_priorityGroup", &SoundPlayer::_priorityGroup),
                                   field("_pool", &SoundPlayer::_pool)});

namespace {
// Needs at least one path; both callers check for that.
const Text& oneOf(const std::vector<Text>& paths) {
    return paths[static_cast<size_t>(Random::current().integer(0, static_cast<int64_t>(paths.size())))];
}
}  // namespace

// All come down to this one.
SoundPlayer::Source SoundPlayer::play(const SoundClipPtr& clip, HowToPlay how, Kind kind, Times times) {
    SoundPlayer* self = Singleton();
    if (!self || !clip || Mute()) return {};
    bool first = kind == Kind::Priority, loops = times == Times::ForEver;
    const Text& group = first ? self->_priorityGroup : self->_normalGroup;
    Source source =
        self->_pool.play(clip, std::move(how), {.loop = loops, .group = group.string(), .priority = first ? 2 : 0});
    // The pitch is read back from the source, as how was moved into the pool. A clip of 3 seconds
    // at pitch 1.5 leads for 2; a loop has no end to wait for.
    if (source && first && !loops) self->leadFor(clip->length() / source->pitch());
    return source;
}

// The music steps back for so long.
void SoundPlayer::leadFor(double seconds) {
    double end = Clock::current().gameTime() + seconds;
    // A sound that ends within the present lead changes nothing: while the lead lasts until 13,
    // one from 11 to 12 returns here.
    if (end <= _leadsUntil) return;
    _leadsUntil = end;
    Sound::current().mixer().transitionTo("EffectInFront", 0.1);
    afterSeconds(seconds, [this, end] {
        // Only the latest lead gives way to the music again: if one until 16 has followed, the
        // timer for 13 finds 16 and does nothing.
        if (_leadsUntil == end) Sound::current().mixer().transitionTo("MusicInFront", 0.4);
    });
}

// Clips

SoundClipPtr SoundPlayer::load(const Text& path, IncludeAudioFileLocaiton location) {
    SoundPlayer* self = Singleton();
    // Asked here too, so that while mute no clip is looked up and no error is logged.
    if (!self || Mute()) return nullptr;
    Sound& sound = Sound::current();
    std::string inFolder = self->_audioFileLocation.string() + path.string();
    SoundClipPtr clip;
    // Auto tries the folder first and then the bare path; Yes and No allow just one of the two.
    if (location != IncludeAudioFileLocaiton::No) clip = sound.find(inFolder);
    if (!clip && location != IncludeAudioFileLocaiton::Yes) clip = sound.find(path);
    if (!clip) Log::error("Could not load the sound effect: " + inFolder);
    return clip;
}

SoundPlayer::Source SoundPlayer::PlaySoundClip(const SoundClipPtr& clip, HowToPlay how) {
    return play(clip, std::move(how), Kind::Normal, Times::Once);
}
SoundPlayer::Source SoundPlayer::PlaySound(const Text& path, HowToPlay how, IncludeAudioFileLocaiton location) {
    return PlaySoundClip(load(path, location), std::move(how));
}
void SoundPlayer::PlayRandomSound(const std::vector<Text>& paths, HowToPlay how) {
    if (!paths.empty()) PlaySound(oneOf(paths), std::move(how));
}

void SoundPlayer::PlaySoundFromKey(const Text& key, HowToPlay how) {
    TypeTablePtr table = TypeSelect::Select("sound_effects");
    TypeRow* row = table ? table->firstWhere("name", key) : nullptr;
    // An unknown key or a missing table ends here without a sound.
    if (!row) return;
    Text path = row->getString("path");
    // The column holds either a plain path or a JSON array that begins with exactly these
    // characters, whose second element tells the bundle and the path in it.
    if (!path.view().starts_with(R"(["bundle",)")) {
        PlaySound(path, std::move(how), IncludeAudioFileLocaiton::No);
        return;
    }
    TemplateSource place(Json::read(path)[1]);
    if (!place.bundle.empty()) PlaySoundFromAssetBundle(place.bundle, place.path, std::move(how));
}

void SoundPlayer::PlaySoundFromAssetBundle(const Text& bundle, const Text& path, HowToPlay how) {
    // Checked before clipFrom, because the argument is worked out before play could find that it
    // is mute.
    if (!Mute()) PlaySoundClip(SoundPool::clipFrom(bundle, path), std::move(how));
}
void SoundPlayer::PlayRandomSoundFromAssetBundle(const Text& bundle, const std::vector<Text>& paths, HowToPlay how) {
    if (!paths.empty()) PlaySoundFromAssetBundle(bundle, oneOf(paths), std::move(how));
}

SoundPlayer::Source SoundPlayer::PlayPrioritySound(const Text& path, HowToPlay how, Times times) {
    return PlayPrioritySoundClip(load(path, IncludeAudioFileLocaiton::Auto), std::move(how), times);
}
SoundPlayer::Source SoundPlayer::PlayPrioritySoundClip(const SoundClipPtr& clip, HowToPlay how, Times times) {
    return play(clip, std::move(how), Kind::Priority, times);
}

SoundPlayer::Source SoundPlayer::PlayLoopingSound(const Text& path, HowToPlay how, Kind kind) {
    return PlayLoopingSoundClip(load(path, IncludeAudioFileLocaiton::Auto), std::move(how), kind);
}
SoundPlayer::Source SoundPlayer::PlayLoopingSoundClip(const SoundClipPtr& clip, HowToPlay how, Kind kind) {
    // With Kind::Priority a loop gets the group and the rank, but the music does not step back for
    // it.
    return play(clip, std::move(how), kind, Times::ForEver);
}

void SoundPlayer::StopSound(const SoundClipPtr& clip, double fadeDuration) {
    // Does not ask for Mute(), so what already sounds can still be faded out after muting.
    if (SingletonExists() && clip) Singleton()->_pool.fadeOut(fadeDuration, clip.get());
}
void SoundPlayer::ClearAllPlayingSounds(double fadeDuration) {
    if (SingletonExists()) Singleton()->_pool.fadeOut(fadeDuration);
}

/*
 * Starts sounds and holds back those for which there is no room. A request first clears ended
 * sources from the shared list, then may join a copy that has just begun, and only then is
 * measured against the room. What starts goes into the list, which fadeOut walks later.
 */
#include "common/audio/sound_pool.hpp"

#include "base/log/log.hpp"
#include "common/game/deferred.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "framework/core/promise.hpp"

template <>
const std::vector<Field> ConvertStruct<SoundPool>::fields{field("initialSources", &SoundPool::initialSources),
                                                          field("maxSources", &SoundPool::maxSources),
                                                          field("expandable", &SoundPool::expandable)};

Ref<SoundSource> SoundPool::play(SoundClipPtr clip, HowToPlay how, SoundOptions options) {
    // This must come first: the loop below uses each source without asking whether it is still
    // there, and ended sounds would take up room.
    std::erase_if(_playing, [](auto& source) { return !source || !source->isPlaying(); });
    constexpr double moment = 0.08;
    if (!options.loop && !how.callback)
        for (auto& other : _playing)
            if (other->clip() == clip && other->position() < moment && !other->loop() && other->pitch() == how.pitch) {
                other->setVolume(std::max(other->volume(), how.volume));
                return other;
            }
    // With the defaults, a fourth sound at once raises the room from 3 to 4. It never shrinks
    // again.
    _room = std::max(_room, initialSources);
    if (static_cast<int>(_playing.size()) >= _room) {
        if (!how.force && !(expandable && _room < maxSources)) return {};
        ++_room;
    }
    options.volume = how.volume;
    options.pitch = how.pitch;
    // In a browser it may still be on its way, and nobody knows how long it is.
    if (how.callback && clip && clip->waits()) options.onEnd = Promise(std::exchange(how.callback, {}));
    Ref<SoundSource> source = Sound::current().play(std::move(clip), std::move(options));
    // The exchange above leaves the callback empty, so it cannot be scheduled here a second time.
    // A clip of 2 seconds at pitch 2 calls back after 1.
    if (how.callback) Game::DelayedCallback(std::move(how.callback), source->clip()->length() / source->pitch());
    return _playing.emplace_back(source);
}

void SoundPool::fadeOut(double seconds, const SoundClip* clip) {
    for (auto& source : _playing)
        if (source && (!clip || source->clip().get() == clip)) source->fadeOut(seconds);
}

SoundClipPtr SoundPool::clipFrom(const Text& bundle, const Text& path) {
    SoundClipPtr clip = AssetBundleLoader::LoadObjectFromBundle(bundle, path);
    if (!clip) Log::error("Could not load the sound effect: " + bundle.string() + "/" + path.string());
    return clip;
}

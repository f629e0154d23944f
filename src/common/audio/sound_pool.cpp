#include "common/audio/sound_pool.hpp"

#include "common/game/deferred.hpp"

template <>
const std::vector<Field> ConvertStruct<SoundPool>::fields{field("initialSources", &SoundPool::initialSources),
                                                          field("maxSources", &SoundPool::maxSources),
                                                          field("expandable", &SoundPool::expandable)};

Ref<SoundSource> SoundPool::play(SoundClipPtr clip, SoundOptions options, bool forcePlay, Action callback) {
    std::erase_if(_playing, [](auto& source) { return !source || !source->isPlaying(); });
    _room = std::max(_room, initialSources);
    if (static_cast<int>(_playing.size()) >= _room) {
        if (!forcePlay && !(expandable && _room < maxSources)) return {};
        ++_room;
    }
    Ref<SoundSource> source = Sound::current().play(std::move(clip), std::move(options));
    if (callback) Game::DelayedCallback(std::move(callback), source->clip()->length() / source->pitch());
    return _playing.emplace_back(source);
}

void SoundPool::fadeOut(double seconds, const SoundClip* clip) {
    for (auto& source : _playing)
        if (source && (!clip || source->clip().get() == clip)) source->fadeOut(seconds);
}

/*
 * Moves the playing sources on by the game's clock and lends the output's voices to those that may
 * be heard. An update() goes through the mixer and the fades, the look for a lost card, the
 * removal of stopped sources, hear(), which hands out and feeds voices, and advance(), which moves
 * positions and ends sources. Without an output the same steps run except hear(). Voices belong to
 * the current output, so close() drops them first; a source that still plays can get a new one
 * later, from its position.
 */
#include "engine/sound/sound.hpp"

#include <algorithm>
#include <cmath>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "engine/files/files.hpp"
#include "engine/sound/output.hpp"
#include "engine/sound/wav.hpp"

namespace {
constexpr size_t mostVoices = 32;
constexpr double secondsBetweenChecks = 3;
constexpr double latest = 2;  // seconds after which a sound that was not there is no longer heard

PerWorld<Sound> sound;
}  // namespace

struct Sound::Playing {
    Ref<SoundSource> source;
    std::unique_ptr<SoundSource> own;  // of a sound that nobody holds on to
    std::unique_ptr<SoundVoice> voice;

    bool over() const { return !source || !source->isPlaying(); }
};

// The clock is through with it, the card not yet. A card that stands still, as during a call, never will be: what it
// still held would all be heard at once when it goes on.
struct Sound::Tail {
    std::unique_ptr<SoundVoice> voice;
    double left = 2;  // seconds
};

Sound& Sound::current() {
    return *sound;
}

Sound::Sound() {
    _mixer.setUp(Files::readJson(Files::resources(), "sound/mixer.json"));
}
Sound::~Sound() {
    close();
}

bool Sound::openCard() {
    close();
    _output = SoundOutput::card();
    if (!_output) Log::message("No sound card: the game stays silent");
    return _output != nullptr;
}

bool Sound::listen(Ear ear) {
    close();
    _output = SoundOutput::loopback();
    if (_output) _ear = std::move(ear);
    return _output != nullptr;
}

bool Sound::record(const std::string& path) {
    auto file = std::make_shared<WavFile>(path, SoundOutput::rate);
    if (!file->good()) {
        Log::error("Cannot write the recording " + path);
        return false;
    }
    return listen([file](const int16_t* stereo, size_t frames) { file->write(stereo, frames); });
}

void Sound::close() {
    // Voices delete their OpenAL objects in the current context, so it has to be this one, and the
    // output has to outlive them.
    if (_output) _output->use();
    for (auto& playing : _playing) playing->voice.reset();
    _tails.clear();
    _output.reset();
    _ear = {};
    _unheard = 0;
    _cardLost = false;
}

std::shared_ptr<SoundClip> Sound::find(std::string_view name) {
    if (auto known = _clips.find(name); known != _clips.end()) return known->second;
    auto clip = SoundClip::fromFile(std::string(name));
    if (clip) _clips.emplace(name, clip);
    return clip;
}

std::shared_ptr<SoundClip> Sound::clip(std::string_view name) {
    if (auto clip = find(name)) return clip;
    std::string key(name);
    if (_missing.insert(key).second) Log::error("There is no sound " + key);
    return SoundClip::missing(std::move(key));
}

Ref<SoundSource> Sound::play(std::shared_ptr<SoundClip> clip, SoundOptions options) {
    auto own = std::make_unique<SoundSource>();
    SoundSource& source = *own;
    source.setClip(std::move(clip));
    source.setVolume(options.volume);
    source.setPitch(options.pitch);
    source.setLoop(options.loop);
    source.setGroup(std::move(options.group));
    source.setPriority(options.priority);
    if (options.onEnd) source.onEnd.add(std::move(options.onEnd));
    source.play();
    // source.play() has put the source at the back through Sound::current(), so this has to be
    // called on that same Sound.
    _playing.back()->own = std::move(own);
    return &source;
}

Ref<SoundSource> Sound::play(std::string_view name, SoundOptions options) {
    return play(clip(name), std::move(options));
}

void Sound::add(SoundSource& source) {
    // A source begun again keeps its entry; its _jumped flag makes hear() replace the voice.
    for (auto& playing : _playing)
        if (playing->source == &source) return;
    _playing.push_back(std::make_unique<Playing>());
    _playing.back()->source = &source;
}

void Sound::pause(bool pause) {
    if (pause == _paused) return;
    _paused = pause;
    // A loopback needs no pausing, since it renders only inside update(), which returns early.
    if (_output && !_ear) _output->pause(pause);
}

void Sound::update(double seconds) {
    if (_paused) return;
    _mixer.update(seconds);
    for (auto& playing : _playing)
        if (playing->source) playing->source->fade(seconds);

    reconnect(seconds);
    if (_output) _output->use();
    // Comes after the fades, which may stop a source. hear() and advance() use the sources without
    // a test and rely on this.
    std::erase_if(_playing, [](auto& playing) { return playing->over(); });
    if (_output) hear(seconds);
    advance(seconds);
}

// A card that was pulled out is looked for again: headphones come and go.
void Sound::reconnect(double seconds) {
    if (_ear || (!_output && !_cardLost)) return;
    _untilCheck -= seconds;
    if (_untilCheck > 0) return;
    _untilCheck = secondsBetweenChecks;
    if (_output && _output->connected()) return;
    close();
    _output = SoundOutput::card();
    // Set after close(), which clears it; it keeps the search going while there is no output.
    _cardLost = !_output;
}

void Sound::hear(double seconds) {
    for (auto& playing : _playing) {
        SoundSource& source = *playing->source;
        if (playing->voice && playing->voice->loops() != source._loop) {  // what it holds ready goes on wrongly
            source._position = playing->voice->position();
            source._jumped = true;
        }
        if (std::exchange(source._jumped, false)) playing->voice.reset();
        if (!playing->voice && !giveVoice(*playing)) continue;
        playing->voice->set(source._volume * _mixer.gain(source._group), source._pitch * _mixer.pitch(source._group));
    }
    for (Tail& tail : _tails) tail.left -= seconds;
    feed();
    if (!_ear) return;

    constexpr size_t slice = 1024;
    int16_t stereo[2 * slice];
    // The fraction is carried over: 1/64 s makes 689.0625 frames, of which 0.0625 waits for the
    // next update. 0.05 s makes 2205, rendered as 1024, 1024 and 157 with a feed after each, so
    // that the voices do not run dry.
    _unheard += seconds * SoundOutput::rate;
    for (size_t frames; (frames = std::min(static_cast<size_t>(_unheard), slice)) > 0; feed()) {
        _output->render(stereo, frames);
        _ear(stereo, frames);
        _unheard -= static_cast<double>(frames);
    }
}

void Sound::feed() {
    for (auto& playing : _playing)
        if (playing->voice) playing->voice->feed();
    for (Tail& tail : _tails) tail.voice->feed();
    std::erase_if(_tails, [](Tail& tail) { return tail.voice->done() || tail.left <= 0; });
}

// Outputs mix only so many voices. When none is free, the least important one goes on unheard.
bool Sound::giveVoice(Playing& playing) {
    SoundSource& source = *playing.source;
    // The length has to be above 0, as SoundVoice::position() divides by the clip's frames.
    if (!source._clip || source._clip->waits() || source._clip->length() <= 0) return false;
    auto heard = std::count_if(_playing.begin(), _playing.end(), [](auto& other) { return other->voice != nullptr; });
    if (static_cast<size_t>(heard) + _tails.size() >= mostVoices) {
        Playing* least = nullptr;
        // Among equals the one that began first is picked, but a source of the same priority takes
        // no voice from it. Tails count towards the limit and cannot be taken.
        for (auto& other : _playing)
            if (other->voice && (!least || other->source->priority() < least->source->priority())) least = other.get();
        if (!least || least->source->priority() >= source.priority()) return false;
        least->voice.reset();
    }

    double from = source._position;
    // The leader's voice may have moved on since begin() copied the position, so its present place
    // counts.
    for (auto& other : _playing)
        if (source._leader && source._leader == other->source.get() && other->voice) from = other->voice->position();
    playing.voice =
        std::make_unique<SoundVoice>(*source._clip, std::llround(from * source._clip->rate()), source._loop);
    return true;
}

void Sound::advance(double seconds) {
    // Handlers may start sounds and so change _playing; they run after the loop, while the entries
    // kept here hold their own sources alive.
    std::vector<std::unique_ptr<Playing>> ended;
    for (auto& playing : _playing) {
        SoundSource& source = *playing->source;
        // In a browser it may still be on its way. When it comes much later, nobody knows any more what it was about.
        if (source._clip && source._clip->waits() && (source._loop || (source._late += seconds) < latest)) continue;
        source._leader = nullptr;
        double length = source._clip ? source._clip->length() : 0;
        source._position += seconds * source._pitch * _mixer.pitch(source._group);

        // The card's clock is another one. Loops follow it; an end comes by ours at the latest.
        if (playing->voice) {
            double heard = playing->voice->position();
            // A voice that is wholly through wraps round to 0, so an unlooped source takes the
            // larger value: 2.98 by the clock against 0 gives 2.98.
            source._position = source._loop ? heard : std::max(source._position, heard);
        }
        if (source._position < length) continue;
        if (source._loop && length > 0) {
            // Keeps the overshoot: 3.2 s into a loop of 3 s becomes 0.2 s.
            source._position = std::fmod(source._position, length);
            continue;
        }
        source._playing = false;
        source._position = 0;
        source._fade = {};
        if (playing->voice) _tails.push_back({std::move(playing->voice)});
        ended.push_back(std::move(playing));
    }
    // add() looks into the entries, so the emptied ones have to go before a handler can call
    // play().
    std::erase(_playing, nullptr);
    // An earlier handler may have destroyed this source, hence the test.
    for (auto& playing : ended)
        if (playing->source) playing->source->onEnd();
}

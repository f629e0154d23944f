#include "engine/puppet/sprite_animation.hpp"

#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "engine/scene/object.hpp"

template <>
const std::vector<Field> ConvertStruct<SpriteAnimation::Run>::fields{
    field("name", &SpriteAnimation::Run::name), field("frames", &SpriteAnimation::Run::frames),
    field("seconds", &SpriteAnimation::Run::seconds), field("loops", &SpriteAnimation::Run::loops)};

const ClassInfo SpriteAnimation::info("SpriteAnimation", &Component::info, makes<SpriteAnimation>(),
                                      {field("_image", &SpriteAnimation::_image),
                                       field("_runs", &SpriteAnimation::_runs),
                                       field("_playsAtStart", &SpriteAnimation::_playsAtStart)},
                                      {method("stop", &SpriteAnimation::stop)});

void SpriteAnimation::onCreated() {
    if (!_playsAtStart.empty()) play(_playsAtStart);
}

const SpriteAnimation::Run* SpriteAnimation::run(std::string_view name) const {
    for (const Run& run : _runs)
        if (run.name == name) return &run;
    return nullptr;
}
float SpriteAnimation::duration(std::string_view name) const {
    const Run* found = run(name);
    return found ? found->seconds : 0;
}

bool SpriteAnimation::play(const Text& name, Action onEnd) {
    _playing = run(name);
    if (!_playing || _playing->frames.empty()) {
        Log::error("There are no frames \"" + name.string() + "\" at " + object().path());
        _playing = nullptr;
        if (onEnd) guard("end of an animation", onEnd);
        return false;
    }
    _onEnd = std::move(onEnd);
    _time = 0;
    show(0);
    return true;
}

void SpriteAnimation::show(size_t frame) {
    _frame = frame;
    Image* image = _image ? _image.get() : object().get<Image>();
    if (image) image->setSprite(_playing->frames[frame]);
}

void SpriteAnimation::onFrame() {
    if (!_playing) return;
    _time += Clock::current().frameTime();
    double whole = std::max(1e-3f, _playing->seconds);
    if (_time >= whole - 1e-6 && !_playing->loops) {
        show(_playing->frames.size() - 1);
        _playing = nullptr;
        if (Action end = std::exchange(_onEnd, nullptr)) guard("end of an animation", end);
        return;
    }
    _time = std::fmod(_time, whole);
    size_t count = _playing->frames.size();
    auto frame = std::min(count - 1, static_cast<size_t>(_time / whole * static_cast<double>(count) + 1e-6));
    if (frame != _frame) show(frame);
}

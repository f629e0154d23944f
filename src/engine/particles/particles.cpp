#include "engine/particles/particles.hpp"

#include <numbers>

#include "base/time/clock.hpp"
#include "engine/motion/whim.hpp"
#include "engine/scene/object.hpp"

const ClassInfo Particles::info("Particles", &Graphic::info, makes<Particles>(),
                                {field("_effect", &Particles::_effect),
                                 field("_playsAtStart", &Particles::_playsAtStart),
                                 field("_staysBehind", &Particles::_staysBehind), field("_speed", &Particles::_speed),
                                 field("_sizeFactor", &Particles::_sizeFactor)},
                                {method("setEffect", &Particles::setEffect), method("play", &Particles::play),
                                 method("stop", &Particles::stop), method("clear", &Particles::clear),
                                 method("restart", &Particles::restart), method("setEmits", &Particles::setEmits)});

namespace {
constexpr float circle = 2 * std::numbers::pi_v<float>;
constexpr size_t most = 2000;  // of one emitter at a time

float pick(const Span& span) {
    return static_cast<float>(whim().number(span.least, span.most));
}
uint16_t pickOne(size_t count) {
    return count < 2 ? 0 : static_cast<uint16_t>(whim().integer(0, static_cast<int64_t>(count)));
}
Vec2 towards(float degrees) {
    float radians = degrees * circle / 360;
    return {std::cos(radians), std::sin(radians)};
}
}  // namespace

Particles& Particles::burst(const Text& effect, Object& parent, Vec2 worldPoint) {
    Object& object = Object::make(effect, &parent);
    object.setWorldPosition(worldPoint);
    auto& made = object.add<Particles>();
    made._endsObject = true;
    made.setEffect(effect);
    return made;
}

void Particles::onCreated() {
    if (_effect.empty()) return;
    load();
    if (_playsAtStart) _start = nextFrame([this] { begin(); });  // what fills its object waits for the first layout
}

void Particles::setEffect(const Text& name) {
    _effect = name;
    load();
    if (_playsAtStart) begin();
}

void Particles::load() {
    _own = nullptr;
    _shared = _effect.empty() ? nullptr : findEffect(_effect);
    _layers.assign(emitters().size(), {});
    _playing = false;
}

const Effect& Particles::emitters() const {
    static const Effect none;
    return _own ? *_own : _shared ? *_shared : none;
}

Emitter& Particles::emitter(size_t layer) {
    if (!_own) _own = std::make_shared<Effect>(emitters());
    if (layer >= _own->size()) throw GameError("\"" + _effect.string() + "\" has no such emitter");
    return (*_own)[layer];
}

template <class Call>
void Particles::each(Call call) {
    for (Particles* one : object().getAllBelow<Particles>()) call(*one);
}
void Particles::play() {
    each([](Particles& one) { one.begin(); });
}
void Particles::stop() {
    each([](Particles& one) {
        one._start.stop();
        one._playing = false;
    });
}
void Particles::clear() {
    stop();
    each([](Particles& one) {
        one._layers.assign(one.emitters().size(), {});
        one.changed();
    });
}
void Particles::simulate(double seconds) {
    restart();
    each([seconds](Particles& one) {
        for (double left = seconds; left > 0; left -= 1.0 / 30) one.advance(std::min(left, 1.0 / 30));
    });
}

void Particles::begin() {
    if (_playing) return;
    _playing = true;
    _world = object().world();
    for (size_t i = 0; i < _layers.size(); ++i) {
        Layer& layer = _layers[i];
        const Emitter& emitter = emitters()[i];
        if (layer.done) layer.time = layer.due = 0, layer.burst = layer.done = false;
        if (!emitter.underway || layer.time > 0) continue;
        constexpr float step = 0.1f, longest = 60;
        for (float past = std::min(emitter.life.most, longest); past > 0; past -= step) {
            move(emitter, layer, step);
            emit(emitter, layer, step);
        }
    }
}

size_t Particles::count() const {
    size_t count = 0;
    for (const Layer& layer : _layers) count += layer.particles.size();
    return count;
}

void Particles::onFrame() {
    if (!playing()) {
        if (_endsObject) object().destroy();  // there was nothing to play
        return;
    }
    if (advance(Clock::current().frameTime() * _speed)) return;
    Ref<Particles> self = this;
    onEnd();
    if (self && _endsObject) object().destroy();
}

// Whether anything flies or will.
bool Particles::advance(double seconds) {
    if (_staysBehind) stayBehind();
    bool more = false;
    const Effect& all = emitters();
    for (size_t i = 0; i < _layers.size(); ++i) {
        Layer& layer = _layers[i];
        move(all[i], layer, static_cast<float>(seconds));
        if (_playing) emit(all[i], layer, seconds);
        more |= !layer.particles.empty() || (_playing && !layer.done);
    }
    changed();
    if (!more) _playing = false;
    return more;
}

// What has been let go stays where it is on the screen while the object moves.
void Particles::stayBehind() {
    const Affine& now = object().world();
    if (now == _world) return;
    Affine back = now.inverse() * _world;
    _world = now;
    for (Layer& layer : _layers)
        for (Particle& one : layer.particles) {
            one.at = back.apply(one.at);
            one.speed = back.applyToVector(one.speed);
        }
}

void Particles::emit(const Emitter& emitter, Layer& layer, double seconds) {
    if (layer.done) return;
    layer.time += seconds;
    if (layer.time < emitter.delay) return;
    if (!std::exchange(layer.burst, true) && _emits)
        for (int i = 0; i < emitter.burst; ++i) add(emitter, layer);
    if (_emits) layer.due += emitter.rate * seconds;
    for (; layer.due >= 1; --layer.due) add(emitter, layer);
    if (layer.time < emitter.delay + emitter.seconds) return;
    layer.done = !emitter.loops;
    layer.burst = layer.done;
    layer.time = emitter.delay;
}

void Particles::add(const Emitter& emitter, Layer& layer) {
    if (layer.particles.size() >= most) return;
    Particle one{};
    one.at = emitter.at;
    float direction = pick(emitter.direction);
    if (emitter.fillsObject || emitter.box != Vec2{}) {
        Rect area = emitter.fillsObject ? object().rect() : Rect::at(emitter.box / -2, emitter.box);
        one.at += area.position() + Vec2{pick({0, area.width}), pick({0, area.height})};
        if (emitter.outward) direction += std::atan2(one.at.y, one.at.x) * 360 / circle;
    } else {
        float angle = pick({0, 360}), inner = 1 - emitter.thickness;
        // Evenly over the ring's area.
        float distance = std::sqrt(pick({inner * inner, 1})) * emitter.radius;
        one.at += towards(angle) * distance;
        if (emitter.outward) direction += angle;
    }
    one.speed = towards(direction) * pick(emitter.speed);
    one.life = std::max(0.01f, pick(emitter.life));
    one.size = pick(emitter.size);
    one.turn = pick(emitter.turn);
    one.spin = pick(emitter.spin);
    one.flutter = pick(emitter.flutter);
    one.phase = pick({0, 1});
    one.picture = pickOne(emitter.pictures.size());
    one.colour = pickOne(emitter.colours.size());
    layer.particles.push_back(one);
}

void Particles::move(const Emitter& emitter, Layer& layer, float seconds) const {
    float kept = std::exp(-emitter.drag * seconds);
    float swing = emitter.sway * circle / emitter.swayTime * seconds;
    for (Particle& one : layer.particles) {
        one.age += seconds;
        one.speed = (one.speed + emitter.gravity * seconds) * kept;
        one.at += one.speed * seconds;
        if (swing != 0) one.at.x += swing * std::cos((one.age / emitter.swayTime + one.phase) * circle);
        one.turn += one.spin * seconds;
    }
    std::erase_if(layer.particles, [](const Particle& one) { return one.age >= one.life; });
}

void Particles::draw(Painter& painter) {
    Look look = painter.look();
    for (size_t i = 0; i < _layers.size(); ++i) {
        const Emitter& emitter = emitters()[i];
        if (_layers[i].particles.empty() || emitter.pictures.empty()) continue;
        Look lit = look;
        lit.light = std::max(look.light, emitter.light);
        painter.setLook(lit);
        drawLayer(painter, emitter, _layers[i]);
    }
    painter.setLook(look);
}

void Particles::drawLayer(Painter& painter, const Emitter& emitter, const Layer& layer) const {
    constexpr size_t steps = std::tuple_size_v<Emitter::Line<float>> - 1;
    for (const Particle& one : layer.particles) {
        const Sprite* picture = emitter.pictures[one.picture].get();
        if (!picture) continue;
        auto step = std::min(steps, static_cast<size_t>(one.age / one.life * steps));
        Colour colour = emitter.colourLine[step];
        if (!emitter.colours.empty()) colour = colour * emitter.colours[one.colour];
        colour.a *= emitter.alphaLine[step];
        if (colour.a <= 0) continue;

        float scale = one.size * emitter.sizeLine[step] * _sizeFactor / std::max(picture->size.x, picture->size.y);
        // What flutters is seen from the side now and then.
        float side = one.flutter == 0 ? 1 : std::cos((one.age * one.flutter + one.phase) * circle);
        painter.sprite(*picture,
                       Affine::move(one.at) * Affine::turn(one.turn * circle / 360) *
                           Affine::scale({scale * side, scale}) * Affine::move(picture->size / -2),
                       colour);
    }
}

#include "engine/puppet/puppet.hpp"

#include <numbers>

#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "engine/motion/whim.hpp"
#include "engine/scene/object.hpp"

const ClassInfo Puppet::info("Puppet", &Graphic::info, makes<Puppet>(),
                             {field("_puppet", &Puppet::_puppet), field("_animation", &Puppet::_animation),
                              field("_playsAtStart", &Puppet::_playsAtStart),
                              field("_animationLoops", &Puppet::_animationLoops), field("_speed", &Puppet::_speed)},
                             {method("setPuppet", &Puppet::setPuppet), method("playOnce", &Puppet::playOnce),
                              method("queue", &Puppet::queue), method("setSpeed", &Puppet::setSpeed)});

namespace {
const Text nothing;
constexpr float radians = std::numbers::pi_v<float> / 180;

JointPose mix(const JointPose& a, const JointPose& b, float share) {
    auto part = [share](float from, float to) { return from + (to - from) * share; };
    return {mix(a.move, b.move, share), part(a.turn, b.turn), mix(a.scale, b.scale, share), part(a.alpha, b.alpha)};
}
}  // namespace

void Puppet::setPuppet(const Text& name) {
    _puppet = name;
    load();
    if (_playsAtStart && has(_animation)) play(_animation, _animationLoops, 0);
}

void Puppet::wear(const Text& joint, SpritePtr picture) {
    std::erase_if(_worn, [&](auto& worn) { return worn.first == joint; });
    if (picture) _worn.emplace_back(joint, std::move(picture));
    changed();
}

void Puppet::load() {
    _kind = _puppet.empty() ? nullptr : PuppetKind::find(_puppet);
    _clip = nullptr;
    _queue.clear();
    size_t joints = _kind ? _kind->joints.size() : 0;
    _pose.assign(joints, {});
    _from.assign(joints, {});
    _shown.assign(joints, {});
    _places.assign(joints, {});
    _alphas.assign(joints, 1);
    _swings.assign(_kind ? _kind->soft.size() : 0, {});
    _blinkIn = _kind ? whim().number(0, _kind->blinkMost) : 0;
    _blinkTime = -1;
    place();
}

void Puppet::onAuthored(const Map& node) {
    load();
    bool stretched = object().anchorMin() != object().anchorMax();
    if (_kind && !stretched && !node.has("size")) object().setSize(_kind->size);
}

void Puppet::onCreated() {
    if (!_puppet.empty() && !_kind) setPuppet(_puppet);  // unless somebody has been quicker
}

void Puppet::onFrame() {
    advance(Clock::current().frameTime() * _speed);
}

const PuppetKind::Clip& Puppet::find(const Text& name) const {
    if (const PuppetKind::Clip* found = _kind ? _kind->clip(name) : nullptr) return *found;
    throw GameError("The puppet \"" + _puppet.string() + "\" has no clip \"" + name.string() + "\"");
}
bool Puppet::has(std::string_view clip) const {
    return _kind && _kind->clip(clip);
}
double Puppet::duration(std::string_view clip) const {
    const PuppetKind::Clip* found = _kind ? _kind->clip(clip) : nullptr;
    return found ? found->length : 0;
}
const Text& Puppet::clip() const {
    return _clip ? _clip->name : nothing;
}

void Puppet::play(const Text& clip, bool loops) {
    play(clip, loops, _clip ? find(clip).mix : 0);
}
void Puppet::play(const Text& clip, bool loops, double mix) {
    if (!_kind) load();  // nothing creates it while its dialog is hidden
    const PuppetKind::Clip& found = find(clip);
    _queue.clear();
    start(&found, loops, mix);
}
void Puppet::queue(const Text& clip, bool loops) {
    if (!_clip || _resting) return play(clip, loops);
    find(clip);
    _queue.push_back({clip, loops});
}
void Puppet::playOnce(const Text& clip) {
    Text before = _loops ? this->clip() : !_queue.empty() && _queue.back().loops ? _queue.back().clip : nothing;
    play(clip, false);
    if (!before.empty()) queue(before, true);
}
void Puppet::stop(double mix) {
    _queue.clear();
    if (_kind) start(_kind->clip("empty"), false, mix);
}
void Puppet::halt() {
    _queue.clear();
    _clip = nullptr;
}

void Puppet::start(const PuppetKind::Clip* clip, bool loops, double mix) {
    _from = _pose;
    _clip = clip;
    _loops = loops;
    _resting = false;
    _time = 0;
    _mixed = 0;
    _mix = mix;
    if (mix <= 0) {
        pose();
        place();
    }
}

void Puppet::advance(double seconds) {
    if (!_kind) return;
    std::vector<Notice> notices;
    bool moves = _clip && run(seconds * _clipSpeed, notices);
    if (_kind->blinkMost > 0) blink(seconds);
    if (moves || _blinkTime >= 0 || !_swings.empty()) {
        pose();
        swing(seconds);
        place();
    }
    Ref<Puppet> self = this;
    for (const Notice& notice : notices) {
        if (!self) return;
        (notice.complete ? onComplete : onEvent)(notice.name);
    }
}

// Whether the pose may have changed.
bool Puppet::run(double seconds, std::vector<Notice>& notices) {
    bool mixing = _mixed < _mix;
    _mixed += seconds;
    if (_resting) return mixing;
    double to = _time + seconds;
    while (_clip && to >= _clip->length) {
        tellEvents(_time, HUGE_VAL, notices);
        notices.push_back({_clip->name, true});
        to -= _clip->length;
        if (!_queue.empty()) {
            Queued next = _queue.front();
            _queue.erase(_queue.begin());
            const PuppetKind::Clip* clip = _kind->clip(next.clip);
            start(clip, next.loops, clip->mix);
            _mixed = to;
        } else if (!_loops || _clip->length <= 0) {
            _resting = true;
            _time = _clip->length;
            return true;
        }
        _time = 0;
        if (to < 1e-9) to = 0;
    }
    tellEvents(_time, to, notices);
    _time = to;
    return true;
}

void Puppet::tellEvents(double from, double to, std::vector<Notice>& notices) const {
    for (const PuppetKind::Event& event : _clip->events)
        if (event.time >= from && event.time < to) notices.push_back({event.name, false});
}

void Puppet::blink(double seconds) {
    const PuppetKind::Clip* clip = _kind->clip("blink");
    if (!clip) return;
    if (_blinkTime >= 0) {
        _blinkTime += seconds;
        if (_blinkTime >= clip->length) _blinkTime = -1;
    } else if ((_blinkIn -= seconds) <= 0) {
        _blinkTime = 0;
        _blinkIn = whim().number(_kind->blinkLeast, _kind->blinkMost);
    }
}

void Puppet::pose() {
    std::fill(_pose.begin(), _pose.end(), JointPose{});
    if (_clip) _clip->apply(_time, _pose);
    if (_mixed < _mix) {
        auto share = static_cast<float>(_mixed / _mix);
        share *= share * (3 - 2 * share);
        for (size_t i = 0; i < _pose.size(); ++i) _pose[i] = mix(_from[i], _pose[i], share);
    }
}

// A soft joint stays behind when the one above it turns, and then swings until it has caught up.
void Puppet::swing(double seconds) {
    constexpr float stiffness = 160, damping = 7;
    for (size_t i = 0; i < _swings.size(); ++i) {
        const PuppetKind::Soft& soft = _kind->soft[i];
        Swing& swing = _swings[i];
        float above = 0;
        for (int at = _kind->joints[static_cast<size_t>(soft.joint)].parent; at >= 0;
             at = _kind->joints[static_cast<size_t>(at)].parent)
            above += _pose[static_cast<size_t>(at)].turn;
        swing.turn -= (above - swing.before) * soft.amount;
        swing.before = above;
        for (double left = std::min(seconds, 0.1); left > 0; left -= 1.0 / 120) {
            auto step = static_cast<float>(std::min(left, 1.0 / 120));
            swing.speed -= (stiffness * swing.turn + damping * swing.speed) * step;
            swing.turn += swing.speed * step;
        }
    }
}

void Puppet::place() {
    _shown = _pose;
    if (_kind && _blinkTime >= 0) _kind->clip("blink")->apply(_blinkTime, _shown);
    for (size_t i = 0; i < _swings.size(); ++i)
        _shown[static_cast<size_t>(_kind->soft[i].joint)].turn += _swings[i].turn;
    for (size_t i = 0; i < _places.size(); ++i) {
        const PuppetKind::Joint& joint = _kind->joints[i];
        const JointPose& pose = _shown[i];
        Affine own = Affine::move(joint.pivot + pose.move) * Affine::turn(pose.turn * radians) *
                     Affine::scale(pose.scale) * Affine::move(-joint.pivot);
        bool hangs = joint.parent >= 0;
        auto parent = static_cast<size_t>(std::max(0, joint.parent));
        _places[i] = hangs ? _places[parent] * own : own;
        _alphas[i] = std::clamp(pose.alpha, 0.f, 1.f) * (hangs ? _alphas[parent] : 1);
    }
    changed();
    onPosed();
}

Affine Puppet::fit() const {
    Rect rect = object().rect();
    if (!_kind) return Affine::move(rect.position());
    float scale = std::min(rect.width / _kind->size.x, rect.height / _kind->size.y);
    return Affine::move({rect.x + (rect.width - _kind->size.x * scale) / 2, rect.y}) * Affine::scale({scale, scale});
}

Affine Puppet::jointPlace(int joint) const {
    if (joint < 0 || static_cast<size_t>(joint) >= _places.size()) return fit();
    return fit() * _places[static_cast<size_t>(joint)];
}

void Puppet::draw(Painter& painter) {
    if (!_kind) return;
    Affine fitted = fit();
    for (size_t i = 0; i < _kind->parts.size(); ++i) {
        const PuppetKind::Part& part = _kind->parts[i];
        auto joint = static_cast<size_t>(part.joint);
        if (_alphas[joint] <= 0) continue;
        const Sprite* picture = part.picture.get();
        for (auto& [at, worn] : _worn)
            if (at == _kind->joints[joint].name) picture = worn.get();
        if (_clip)
            for (const PuppetKind::Swap& swap : _clip->swaps)
                if (swap.part == static_cast<int>(i) && swap.time <= _time)
                    picture = swap.picture ? swap.picture.get() : part.picture.get();
        if (picture) painter.sprite(*picture, fitted * _places[joint], Colour{1, 1, 1, _alphas[joint]});
    }
}

#include "fx/trails/particle_trail.hpp"

#include <cmath>

#include "common/templates/templates.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/whim.hpp"
#include "fx/tween/flight_paths.hpp"

const ClassInfo AbstractParticleTrail::info("AbstractParticleTrail", &Component::info, nullptr,
                                            {field("_particleSystem", &AbstractParticleTrail::_particleSystem),
                                             field("_trailTransform", &AbstractParticleTrail::_trailTransform),
                                             field("_particleLifeTime", &AbstractParticleTrail::_particleLifeTime),
                                             field("_easePreset", &AbstractParticleTrail::_easePreset)});
const ClassInfo SharedParticleTrailBezier::info("SharedParticleTrailBezier", &AbstractParticleTrail::info,
                                                makes<SharedParticleTrailBezier>());
const ClassInfo SharedParticleTrailBingoRoom::info("SharedParticleTrailBingoRoom", &AbstractParticleTrail::info,
                                                   makes<SharedParticleTrailBingoRoom>());
const ClassInfo SharedParticleTrailCustom::info("SharedParticleTrailCustom", &AbstractParticleTrail::info,
                                                makes<SharedParticleTrailCustom>());

AbstractParticleTrail::Start::Start(Object* object)
    : point(object ? ScreenPosition(object).position() : Vec2{}), parent(object) {}

// None begins at what is hidden.
Object* AbstractParticleTrail::makeObject(const Start& start, const Object* original) {
    if (start.parent && !start.parent->active()) return nullptr;
    return original ? &original->copy(start.parent) : Helpers::CreatePrefab("shared/SharedParticleTrail", start.parent);
}

template <class Kind>
Kind* AbstractParticleTrail::make(const Start& start, Object* end, const Colour& colour, Action callback,
                                  const Object* original) {
    Promise done(std::move(callback));
    Object* object = makeObject(start, original);
    if (!object) return nullptr;
    Kind* trail = object->get<Kind>();
    if (!trail) trail = &object->add<Kind>();
    trail->setUp(start, end, colour, done);
    return trail;
}

void AbstractParticleTrail::setUp(const Start& start, Object* end, const Colour& colour, Promise callback) {
    if (!_particleSystem) _particleSystem = object().getBelow<Particles>();
    _startPos = start.point;
    traveller().setWorldPosition(_startPos);
    if (_particleSystem) {
        Emitter& emitter = _particleSystem->emitter();
        emitter.life = _particleLifeTime;
        emitter.colours = {colour};
    }
    _endTransform = end;
    _callback = std::move(callback);
}

Vec2 AbstractParticleTrail::end() const {
    return _endTransform ? ScreenPosition(_endTransform.get()).position() : _startPos;
}

Sequence AbstractParticleTrail::animateTrail(double duration) {
    Sequence sequence;
    return sequence
        .call([particles = _particleSystem] {
            if (particles) particles->play();
        })
        .append(createPath(duration))
        .call(std::exchange(_callback, {}))
        .call([self = Ref(this), duration] {
            if (!self) return;
            if (self->_particleSystem) self->_particleSystem->stop();
            self->afterSeconds(duration, [self] { self->object().destroy(); });
        });
}

SharedParticleTrailBezier* SharedParticleTrailBezier::Make(const Start& start, Object* end, const Colour& colour,
                                                           Vec2 startHandle, Vec2 endHandle, Action callback,
                                                           const Object* original) {
    auto* trail = make<SharedParticleTrailBezier>(start, end, colour, std::move(callback), original);
    if (!trail) return nullptr;
    trail->_startHandle = startHandle;
    trail->_endHandle = endHandle;
    return trail;
}
Sequence SharedParticleTrailBezier::createPath(double duration) {
    Sequence path;
    return path.append(ABAnimation::bezierTweenTransform(traveller(), duration, end(), _startHandle, _endHandle));
}

SharedParticleTrailCustom* SharedParticleTrailCustom::Make(const Start& start, Object* end, const Colour& colour,
                                                           std::vector<Vec2> pathPoints, bool smooth, Action callback) {
    auto* trail = make<SharedParticleTrailCustom>(start, end, colour, std::move(callback));
    if (!trail) return nullptr;
    trail->_pathPoints = std::move(pathPoints);
    trail->_pathPoints.push_back(trail->end());
    trail->_smooth = smooth;
    return trail;
}
Sequence SharedParticleTrailCustom::createPath(double duration) {
    Sequence path;
    return path.append(
        tween::moveAlong(traveller(), _smooth ? Path::through(_pathPoints) : Path::straight(_pathPoints), duration));
}

SharedParticleTrailBingoRoom* SharedParticleTrailBingoRoom::Make(const Start& start, Object* end, const Colour& colour,
                                                                 bool hasOffset, Action callback) {
    auto* trail = make<SharedParticleTrailBingoRoom>(start, end, colour, std::move(callback));
    if (trail) trail->_hasOffset = hasOffset;
    return trail;
}
Sequence SharedParticleTrailBingoRoom::createPath(double duration) {
    constexpr float level = 35;  // units; ends whose heights differ less are joined by an arch
    Vec2 start = _startPos, to = end(), middle = mix(start, to, 0.5f), first, second;
    float reach = distance(start, to) / 4;
    float bend = _hasOffset ? static_cast<float>(whim().number(-reach, reach)) : 0;
    float rise = (to.y - start.y) / ABAnimation::worldUnit(traveller());
    if (std::abs(rise) < level) {
        float along = to.x > start.x ? reach : -reach;
        first = start + Vec2{along, reach};
        second = to + Vec2{-along, reach};
    } else if (rise < 0) {
        first = {middle.x + bend, start.y};
        second = {to.x, middle.y};
    } else {
        first = {start.x, middle.y};
        second = {middle.x + bend, to.y};
    }
    Sequence path;
    return path.append(tween::moveAlong(traveller(), Path::bezier(first, second, to), duration)
                           .ease(AnimationCurveLibrary::GetCurve(_easePreset)));
}

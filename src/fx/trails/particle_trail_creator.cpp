#include "fx/trails/particle_trail_creator.hpp"

#include "base/life/callback.hpp"
#include "base/registry/convert_geometry.hpp"
#include "engine/motion/fade.hpp"
#include "engine/scene/object.hpp"
#include "fx/trails/particle_trail.hpp"

const ClassInfo ParticleTrailCreator::info("ParticleTrailCreator", &Component::info, makes<ParticleTrailCreator>(),
                                           {field("_startTransform", &ParticleTrailCreator::_startTransform),
                                            field("_trailColor", &ParticleTrailCreator::_trailColor),
                                            field("_duration", &ParticleTrailCreator::_duration)});
const ClassInfo BoostLevelParticleTrailCreator::info(
    "BoostLevelParticleTrailCreator", &ParticleTrailCreator::info, makes<BoostLevelParticleTrailCreator>(),
    {field("_boostColors", &BoostLevelParticleTrailCreator::_boostColors),
     field("_topScreenGlow", &BoostLevelParticleTrailCreator::_topScreenGlow),
     field("_bottomScreenGlow", &BoostLevelParticleTrailCreator::_bottomScreenGlow)});

namespace {
Sequence send(AbstractParticleTrail* trail, double duration) {
    return trail ? trail->animateTrail(duration) : Sequence();
}
}  // namespace

Sequence ParticleTrailCreator::animateBingoRoomTrail(Object* end, bool hasOffset) {
    return send(SharedParticleTrailBingoRoom::Make(_startTransform.get(), end, _trailColor, hasOffset), _duration);
}
Sequence ParticleTrailCreator::animateBezierTrail(Object* end, float startX, float startY, float endX, float endY) {
    return send(
        SharedParticleTrailBezier::Make(_startTransform.get(), end, _trailColor, {startX, startY}, {endX, endY}),
        _duration);
}
Sequence ParticleTrailCreator::animateCustomTrail(Object* end, bool smooth, const std::vector<Vec2>& pathPoints) {
    return send(SharedParticleTrailCustom::Make(_startTransform.get(), end, _trailColor, pathPoints, smooth),
                _duration);
}

void BoostLevelParticleTrailCreator::setBoostLevel(int level) {
    if (level >= 1 && static_cast<size_t>(level) <= _boostColors.size())
        _trailColor = _boostColors[static_cast<size_t>(level) - 1];
}

Sequence BoostLevelParticleTrailCreator::animateBingoRoomTrail(Object* end, bool hasOffset) {
    auto glow = whileAlive(this, [this, end = Ref(end)] { screenGlow(end.get()); });
    return send(SharedParticleTrailBingoRoom::Make(_startTransform.get(), end, _trailColor, hasOffset, glow), 0.5);
}

Sequence BoostLevelParticleTrailCreator::screenGlow(Object* end) {
    Sequence sequence;
    if (!end) return sequence;
    float height = end->worldPosition().y;
    Image* glow = height < 0                                                              ? _bottomScreenGlow.get()
                  : _topScreenGlow && height > _topScreenGlow->object().worldPosition().y ? _topScreenGlow.get()
                                                                                          : nullptr;
    if (!glow) return sequence;
    return sequence.append(tween::fadeTo(glow, 1, 0.25)).wait(0.25).append(tween::fadeTo(glow, 0, 0.25));
}

/*
 * Tools for particle systems in three parts. The static helpers put systems into the drawing order
 * of the canvases and play, clear or resize them. ParticleSystemScaler multiplies the measures of
 * the emitters themselves, and EffectController restarts the systems authored in its slots.
 */
#include "fx/decor/particle_tools.hpp"

#include "engine/scene/object.hpp"
#include "engine/ui/canvas.hpp"

const ClassInfo ParticleSystemScaler::info("ParticleSystemScaler", &Component::info, makes<ParticleSystemScaler>(),
                                           {field("_scaleMultiplier", &ParticleSystemScaler::_scaleMultiplier),
                                            field("_systems", &ParticleSystemScaler::_systems)},
                                           {method("scale", &ParticleSystemScaler::scale)});
const ClassInfo EffectController::info(
    "EffectController", &Component::info, makes<EffectController>(),
    {field("_system1", &EffectController::_system1), field("_system2", &EffectController::_system2),
     field("_system3", &EffectController::_system3), field("_system4", &EffectController::_system4),
     field("_system5", &EffectController::_system5), field("_system6", &EffectController::_system6)},
    {method("playEffect1", &EffectController::playEffect1), method("playEffect2", &EffectController::playEffect2),
     method("playEffect3", &EffectController::playEffect3), method("playEffect4", &EffectController::playEffect4),
     method("playEffect5", &EffectController::playEffect5), method("playEffect6", &EffectController::playEffect6)});

void UtilsParticles::setLayer(Particles* particles, CanvasManager::Layer layer, int offset) {
    setLayer(particles, CanvasManager::GetSortOrderForLayer(layer), offset);
}
void UtilsParticles::setLayer(Particles* particles, int sortingOrder, int offset) {
    // The null check sits here, so setParticleSystemsToLayer can hand over its entries unchecked.
    if (!particles) return;
    auto* canvas = particles->object().get<Canvas>();
    // A canvas is added only when the object has none, so setting the layer again reuses the first
    // one. The offset tells systems of one layer apart: order 300 with offset 2 draws at 302.
    if (!canvas) canvas = &particles->object().add<Canvas>();
    canvas->setOverridesSorting(true);
    canvas->setOrder(sortingOrder + offset);
}
void UtilsParticles::setParticleSystemsToLayer(const All& all, CanvasManager::Layer layer, int offset) {
    for (Particles* particles : all) setLayer(particles, layer, offset);
}
void UtilsParticles::playAllParticleSystems(const All& all) {
    for (Particles* particles : all)
        if (particles) particles->play();
}
void UtilsParticles::clearAllParticleSystems(const All& all) {
    for (Particles* particles : all)
        if (particles) particles->clear();
}
Sequence UtilsParticles::scaleParticles(Particles* particles, float size, double seconds) {
    // Without particles the caller still gets a sequence, an empty one, and can go on adding to
    // it.
    Sequence sequence(particles);
    if (!particles) return sequence;
    return sequence.append(tween::to(
        particles, [particles] { return particles->sizeFactor(); },
        [particles](float factor) { particles->setSizeFactor(factor); }, size, seconds));
}

void ParticleSystemScaler::scale() {
    float by = _scaleMultiplier;
    // Both ends of a span grow alike: 1 to 3 becomes 2 to 6 with a multiplier of 2.
    auto grow = [by](Span& span) { span = {span.least * by, span.most * by}; };
    for (auto& system : _systems) {
        // The effect is looked up only for its number of emitters. If the slot is empty or the
        // effect is not found, the pointer is null and the loop below does not run.
        auto effect = system ? findEffect(system->effect()) : nullptr;
        for (size_t i = 0; effect && i < effect->size(); ++i) {
            // A reference, so the system's own emitter is changed. Calls therefore build on each
            // other: two with 1.5 make 2.25.
            Emitter& emitter = system->emitter(i);
            grow(emitter.size);
            // Sizes, speeds, gravity and the emitting shape take the same factor, because the way
            // a particle flies grows in proportion to its speed and gravity. Scaling only some of
            // them would change the look of the effect and not just its size.
            grow(emitter.speed);
            emitter.gravity = emitter.gravity * by;
            emitter.radius *= by;
            emitter.thickness *= by;
            emitter.at = emitter.at * by;
        }
    }
}

void EffectController::play(const Ref<Particles>& system) {
    // A restart, so a call during a running effect begins it anew; an empty slot is passed over.
    if (system) system->restart();
}

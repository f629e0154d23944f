#pragma once

#include <array>

#include "engine/motion/sequence.hpp"
#include "engine/particles/particles.hpp"
#include "framework/canvas/canvas_manager.hpp"

// Groups of particle effects.
namespace UtilsParticles {
using All = std::vector<Particles*>;

// Draws them at a height of their own, whatever lies around them.
void setLayer(Particles* particles, CanvasManager::Layer layer, int offset = 0);
void setLayer(Particles* particles, int sortingOrder, int offset = 0);
void setParticleSystemsToLayer(const All& all, CanvasManager::Layer layer, int offset = 0);
void playAllParticleSystems(const All& all);
void clearAllParticleSystems(const All& all);
Sequence scaleParticles(Particles* particles, float size, double seconds);
}  // namespace UtilsParticles

// Makes effects larger or smaller in all that has a length: pieces, speeds, fall and where they begin.
class ParticleSystemScaler : public Component {
    REGISTERED_CLASS
public:
    void scale();  // again with each call

private:
    float _scaleMultiplier = 1;
    std::vector<Ref<Particles>> _systems;
};

// Up to six effects that a template's buttons and clips can start.
class EffectController : public Component {
    REGISTERED_CLASS
public:
    void playEffect1() { play(_system1); }
    void playEffect2() { play(_system2); }
    void playEffect3() { play(_system3); }
    void playEffect4() { play(_system4); }
    void playEffect5() { play(_system5); }
    void playEffect6() { play(_system6); }

private:
    static void play(const Ref<Particles>& system);
    Ref<Particles> _system1, _system2, _system3, _system4, _system5, _system6;
};

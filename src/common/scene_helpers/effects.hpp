#pragma once

#include <vector>

#include "engine/draw/material.hpp"
#include "engine/particles/particles.hpp"

// Particles for a while, and the materials of texts.
namespace Helpers {
// Calls may overlap: it emits until the last of them is over.
void EmitFor(Particles& system, double duration);
void PlayParticles(const std::vector<Ref<Particles>>& particles);  // all from their beginning

// Of the folders that the setting "material_prefixes" names, the first that has it decides; else none.
MaterialPtr GetMaterial(std::string_view name);
}  // namespace Helpers

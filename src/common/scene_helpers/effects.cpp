#include "common/scene_helpers/effects.hpp"

#include "base/life/world.hpp"
#include "base/value/convert.hpp"
#include "common/game/deferred.hpp"
#include "common/settings/settings.hpp"
#include "engine/files/files.hpp"

namespace {
// How many calls each system still emits for.
PerWorld<std::vector<std::pair<Ref<Particles>, int>>> emitting;

int& callsFor(const Ref<Particles>& system) {
    for (auto& [other, calls] : *emitting)
        if (other == system) return calls;
    return emitting->emplace_back(system, 0).second;
}
}  // namespace

void Helpers::EmitFor(Particles& system, double duration) {
    Ref<Particles> emitter(&system);
    ++callsFor(emitter);
    system.setEmits(true);
    system.play();
    Game::DelayedCallback(
        [emitter] {
            if (--callsFor(emitter) > 0) return;
            std::erase_if(*emitting, [&](auto& entry) { return entry.first == emitter; });
            if (emitter) emitter->setEmits(false);
        },
        duration);
}

void Helpers::PlayParticles(const std::vector<Ref<Particles>>& particles) {
    for (auto& system : particles)
        if (system) system->restart();
}

MaterialPtr Helpers::GetMaterial(std::string_view name) {
    for (const Text& prefix : settingListString("material_prefixes")) {
        std::string path = "fonts/" + prefix.string() + std::string(name);
        if (Files::resources().exists("materials/" + path + ".json")) return Material::find(path);
    }
    return nullptr;
}

#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/scene/component.hpp"
#include "features/decorating/shed/supply_cells.hpp"

class Particles;

// A box in the middle of the screen. It rattles, ducks and springs open, and its supplies rise out of it in an arch.
// All that takes about three seconds.
class OpeningBox : public Component {
    REGISTERED_CLASS
public:
    void open(const std::vector<SupplyCell>& supplies, const SoundClipPtr& sound);

private:
    void throwOut(const std::vector<SupplyCell>& supplies);

    // Authored.
    Ref<Object> _body, _closed, _open, _light;
    Ref<Particles> _burst;
    SoundClipPtr _rattle;
};

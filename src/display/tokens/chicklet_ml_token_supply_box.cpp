#include "display/tokens/chicklet_ml_token_supply_box.hpp"

#include "common/audio/sound_player.hpp"
#include "display/tokens/crafting_item_seen_manager.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"

using SupplyBox = ChickletMLTokenSupplyBox;

const ClassInfo SupplyBox::info("ChickletMLTokenSupplyBox", &ChickletMLToken2::info, makes<SupplyBox>(),
                                {field("_canvasGroup", &SupplyBox::_canvasGroup),
                                 field("_burstNew", &SupplyBox::_burstNew), field("_pSystem", &SupplyBox::_pSystem),
                                 field("_particleSoundEffect", &SupplyBox::_particleSoundEffect)});

namespace {
constexpr int32_t ordinaryDrops = 20;  // groups below it hold what can be new
constexpr int32_t rare = 4;
}  // namespace

void SupplyBox::setToken(const std::shared_ptr<TabulonMLLeaf>& token) {
    ChickletMLToken2::setToken(token);
    if (_canvasGroup) _canvasGroup->setAlpha(0);
    if (!_burstNew) return;
    bool ordinary = tRow() && tRow()->getInt("chance_drop_group") < ordinaryDrops;
    _burstNew->setActive(ordinary && CraftingItemSeenManager::setSeen(tRow()->id()));
}

void SupplyBox::getGridPos(Object& parent) {
    Object& flying = object().copy(&parent);
    flying.setAnchor({0.5f, 0.5f});
    flying.setSize(object().size());
    nextFrame([this, flying = Ref(&flying)] {
        if (flying) animateIn(*flying);
    });
}

void SupplyBox::animateIn(Object& flying) {
    flying.setAnchoredPosition({});
    if (auto* group = flying.get<CanvasGroup>()) group->setAlpha(1);
    Sequence sequence;
    sequence.append(tween::moveWorldTo(flying, object().worldPosition(), 0.5))
        .call([flying = Ref(&flying), self = Ref(this)] {
            if (flying) flying->destroy();
            if (!self) return;
            if (self->_canvasGroup) self->_canvasGroup->setAlpha(1);
            if (self->tRow() && self->tRow()->getInt("rarity") >= rare) self->playParticleSystem();
        });
}

void SupplyBox::playParticleSystem() {
    if (_pSystem) _pSystem->restart();
    if (_particleSoundEffect) SoundPlayer::PlaySoundClip(_particleSoundEffect);
}

#pragma once

#include "display/tokens/chicklet_ml_token2.hpp"

class CanvasGroup;
class Particles;

// A supply that comes out of its box: it cannot be seen until it slides to its place. Rare ones arrive with sparks, and
// those that the player has never had say so.
class ChickletMLTokenSupplyBox : public ChickletMLToken2 {
    REGISTERED_CLASS
public:
    void setToken(const std::shared_ptr<TabulonMLLeaf>& token) override;
    // From the parent's middle to where the item lies.
    void getGridPos(Object& parent);
    void playParticleSystem();

private:
    void animateIn(Object& flying);

    // Authored.
    Ref<CanvasGroup> _canvasGroup;
    Ref<Object> _burstNew;
    Ref<Particles> _pSystem;
    SoundClipPtr _particleSoundEffect;
};

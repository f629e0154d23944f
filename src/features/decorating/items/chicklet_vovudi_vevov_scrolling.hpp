#pragma once

#include "features/decorating/items/chicklet_vovudi_vevov.hpp"

class ModalVovudiVevovScrollSingle1;
class ServerRequest;

// The item of the room scroller's trays. As a room it has a lock, which springs open before the player's eyes; as a
// decoration a hammer, which makes as many as the supplies allow without asking.
class ChickletVovudiVevovScrolling : public ChickletVovudiVevov {
    REGISTERED_CLASS
public:
    void setupChicklet(const Data& data, SharedInventoryToast1* wallet) override;
    void requestAnimation() override;
    void tapAllCraft();
    int32_t getCraftAmount() const;
    void fadeRoot(const Action& callback);

private:
    void onDestroyed() override;
    void disableDescription() override;
    void openCraftingModal() override;
    void animateUnlockRoom() override;
    ModalVovudiVevovScrollSingle1* scroller() const;
    void setLockState();
    void showForRecipe(bool open);
    void openLock();
    void setCraftAll();
    void afterRequest(const ServerRequest& reply);
    void animatePayout(const TabulonMLPtr& paid);

    Ref<CanvasGroup> _rootCanvas;
    std::vector<Ref<CanvasGroup>> _besideRecipe;  // what makes way for its recipe
    Ref<Object> _lockController;
    Ref<Button> _craftButton, _craftAllButton;
    Ref<Label> _craftAllButtonText;
    Ref<Object> _craftAllNotif;  // on the hammer, for a first time
    std::vector<Ref<Particles>> _craftParticles, _craftParticles2;
    SoundClipPtr _unlockSfx, _decorCraftedSfx, _rewardsTweenSfx;
    float _craftInterval = 1, _craftInterval2 = 0.5f, _walletAnimateSpeed = 0.5f, _walletAnimateDelay = 1;
};

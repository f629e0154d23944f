#pragma once

#include "common/audio/clip_field.hpp"
#include "common/localization/text_localized.hpp"
#include "engine/motion/sequence.hpp"
#include "features/decorating/recipe/modal_recipe_crafting1.hpp"

class ChickletVovudiVevov;
class Particles;
class RoomHost;
class SharedCraftAllToggle;
class SharedInventoryToast1;

// The recipe as the player sees it: the piece stands at the left, the supplies fly into it, a hammer knocks, it springs
// into colour, and its pay flies to the wallet. The piece itself stays in the decorating dialog, whose listeners are
// paused from the opening until the pay has flown, and again for every further craft.
class ModalRecipeCraftingVovudiVevov1 : public ModalRecipeCrafting1 {
    REGISTERED_CLASS
public:
    struct Recipe {
        ProgressCraftingLiveOperation& op;
        const CraftingNode &area, &room, &recipe;
        ModalVovudiVevov& modal;
        ChickletVovudiVevov& chicklet;
    };
    static void Make(const Recipe& recipe, Step<ModalRecipeCraftingVovudiVevov1> initialization = {},
                     const Text& key = "modal_vovudi_vevov_recipe_crafting");
    ModalRecipeCraftingVovudiVevov1& initialize(const Recipe& recipe);
    Object* decorationScrollTarget() const { return _decorationScrollTarget.get(); }

    void make() override;
    void tapCraft() override;
    void tapClose() { close(); }
    void close() override;
    void processInput() override;
    void setNonVisible();  // its room is finished, and is to be seen
    void disableSharedToast();
    bool roomIsBusy() const;  // with a celebration of its own

private:
    class StateCanCraft;
    class StateCantCraft;
    class StateHammerOn;
    class StateHammerOff;

    void onDestroyed() override;
    void populateData() override;
    void setAssets() override;
    void setPause();
    void releasePause();
    void answerAgain();

    bool canCraftMulti() const { return getCraftAllAmount() >= 2; }
    int32_t getCraftAllAmount() const;
    bool craftsAll() const;
    void enableCraftAll();
    void handleCraftAllToggle(bool on);
    void jiggleCraftButton();

    void startAnimation(int32_t numCrafted) override;
    Sequence hammering();
    void knock();
    void playParticles() override;
    void playPostCraftParticles() override;
    void animatePayout() override;

    // Authored.
    Ref<Object> _panel, _mallet;
    Ref<RoomHost> _host;
    Ref<SharedCraftAllToggle> _craftAllToggle;
    Ref<CanvasGroup> _craftAllCanvas, _toastCanvas;
    Ref<MonoStateMachine> _buttonController, _hammerStates;
    TextLocalized _craftButtonText;
    Ref<Object> _missing;   // tells where supplies come from
    Ref<Object> _finished;  // tells that it can be made again; the switch takes its place
    std::vector<Ref<Object>> _scaleObjects;
    Ref<SharedInventoryToast1> _inventoryToast;
    Ref<Object> _decorationScrollTarget;
    std::vector<Ref<Particles>> _craftParticles;
    Ref<Particles> _confettiEffect;
    SoundClipPtr _decorCraftedSfx, _ingredientsTweenSfx, _rewardsTweenSfx, _knockSfx;
    float _postCraftCallbackInsertPoint = 2, _inventoryAnimateSpeed = 0.5f, _inventoryAnimateDelay = 1;

    Ref<ChickletVovudiVevov> _chickletRecipe;
    Sequence _craftAllGrowShrink, _paying;
    TabulonMLPtr _paid;  // by the last craft
    bool _canUseBackButton = true, _holdsPause = false, _bringsLevel = false;
};

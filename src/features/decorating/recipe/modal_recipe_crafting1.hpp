#pragma once

#include "features/decorating/tree/crafting_node.hpp"
#include "framework/dialogs/mono_modal.hpp"

class Button;
class ChickletCraftingItemVovudiVevov;
class Label;
class ModalVovudiVevov;
class MonoTray2;
class ProgressCraftingLiveOperation;
class ServerRequest;

// The recipe of one decoration, over the room in which that stands: the supplies it takes, how many of them the player
// has, and the button that crafts it. What a craft looks like is left to a subclass.
class ModalRecipeCrafting1 : public MonoModal {
    REGISTERED_CLASS
public:
    class ParentState;
    class StateDefault;
    class StatePremium;

    virtual void tapCraft() = 0;
    void tapHelp();
    void setTopButtons(bool on);

protected:
    void make() override;
    virtual void populateData() {}
    virtual void playParticles() {}
    virtual void playPostCraftParticles() {}
    virtual void setAssets();
    virtual void afterRequest(const ServerRequest& request);
    virtual void startAnimation(int32_t /*numCrafted*/) {}
    virtual void animatePayout() {}

    void setDecorState();
    void createIngredients();
    bool canAfford() const { return _craftingRecipe->cost()->canAfford(); }
    // From the tap until the supplies are used up, or the craft has failed, nothing answers and no amount moves.
    void lock();
    void unlock();
    bool locked() const { return _lockScreen->activeSelf(); }

    Ref<ProgressCraftingLiveOperation> _op;
    Ref<ModalVovudiVevov> _modal;
    std::optional<CraftingNode> _activeAreaNode, _activeRoomNode, _craftingRecipe;
    std::vector<Ref<ChickletCraftingItemVovudiVevov>> _items;  // the commonest first

    // Authored.
    Ref<CanvasGroup> _tagCanvas, _rootCanvas;
    Ref<Object> _targetAnchor;  // where the supplies fly

private:
    Ref<MonoTray2> _ingredients2;
    Ref<Button> _craftButton, _closeButton, _infoButton;
    Ref<Label> _titleText, _titleTextPremium;
    Ref<Object> _lockScreen;
};

/*
 * Runs the common part of a recipe dialog: title, ingredient list, craft button, and what happens
 * around a craft request. The state chosen by setDecorState writes the recipe's name into the
 * title of its look. createIngredients fills the tray and keeps the items in _items, through which
 * lock and unlock pause and resume them together. afterRequest either gives the dialog back to the
 * player or passes the result on to startAnimation.
 */
#include "features/decorating/recipe/modal_recipe_crafting1.hpp"

#include "base/value/convert.hpp"
#include "common/analytics/analytics_manager.hpp"
#include "common/audio/sound_player.hpp"
#include "data/ml/leaves/cell.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/decorating/dialog/modal_vovudi_vevov.hpp"
#include "features/decorating/dialog/paying_reply.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/recipe/chicklet_crafting_item_vovudi_vevov.hpp"
#include "features/decorating/shed/supply_cells.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/lists/mono_tray2.hpp"

using RecipeBase = ModalRecipeCrafting1;

const ClassInfo RecipeBase::info(
    "ModalRecipeCrafting1", &MonoModal::info, nullptr,
    {field("_ingredients2", &RecipeBase::_ingredients2), field("_craftButton", &RecipeBase::_craftButton),
     field("_closeButton", &RecipeBase::_closeButton), field("_infoButton", &RecipeBase::_infoButton),
     field("_titleText", &RecipeBase::_titleText), field("_titleTextPremium", &RecipeBase::_titleTextPremium),
     field("_tagCanvas", &RecipeBase::_tagCanvas), field("_lockScreen", &RecipeBase::_lockScreen),
     field("_rootCanvas", &RecipeBase::_rootCanvas), field("_targetAnchor", &RecipeBase::_targetAnchor)},
    {method("tapCraft", &RecipeBase::tapCraft), method("tapHelp", &RecipeBase::tapHelp)});

class RecipeBase::ParentState : public StateOf<RecipeBase> {
protected:
    void writeName(Label& title) { title.setText(_m->_craftingRecipe->nodeRow()->getString("name")); }
};
class RecipeBase::StateDefault : public ParentState {
    void enter() override { writeName(*_m->_titleText); }
};
class RecipeBase::StatePremium : public ParentState {
    void enter() override { writeName(*_m->_titleTextPremium); }
};

void RecipeBase::make() {
    MonoModal::make();
    restWhileAsked(*_craftButton, "CraftingRecipe");
    _closeButton->object().toFront();  // nobody is locked in while the answer is on its way
}

void RecipeBase::setDecorState() {
    _op->isPremiumRoot(*_craftingRecipe) ? (void)toState<StatePremium>() : (void)toState<StateDefault>();
}

void RecipeBase::createIngredients() {
    using Item = ChickletCraftingItemVovudiVevov;
    std::vector<SupplyCell> cost = SupplyCell::allOf(*_craftingRecipe->cost());
    // Lowest rarity comes first; supplies of equal rarity keep the order of the recipe's cost.
    std::ranges::stable_sort(cost, {}, &SupplyCell::rarity);
    _ingredients2->clear();
    // Cleared along with the tray, so that lock and unlock do not reach items of an earlier
    // filling.
    _items.clear();
    _ingredients2->fillWith<Item>(cost, [this](Item& item, const SupplyCell& needed) {
        item.init(*needed.cell, needed.supply, _targetAnchor.get(), *_op, *_craftingRecipe);
        _items.emplace_back(&item);
    });
}

void RecipeBase::setAssets() {
    // The area is open if it is the operation's active one or has been crafted before. When it is
    // open but the cost can't be met, the button shows without taking taps and the tag stays
    // invisible.
    bool open = _activeAreaNode->nodeId() == _op->getActiveParentNode().nodeId() || _activeAreaNode->crafts() > 0;
    _craftButton->setInteractable(canAfford());
    _craftButton->object().setActive(open);
    _tagCanvas->setAlpha(open && canAfford() ? 1 : 0);
}

void RecipeBase::setTopButtons(bool on) {
    _closeButton->setInteractable(on);
    if (_infoButton) _infoButton->setInteractable(on);
}

void RecipeBase::tapHelp() {
    if (_modal) _modal->tapHelp();
}

void RecipeBase::lock() {
    _craftButton->setInteractable(false);
    _lockScreen->setActive(true);
    // Paused items keep showing the amounts from before the request, even if the stock changes
    // while it runs.
    for (auto& item : _items) item->pauseAutoUpdate();
}

void RecipeBase::unlock() {
    _lockScreen->setActive(false);
    for (auto& item : _items) item->unpauseAutoUpdate();
    // lock switched the button off regardless of the stock, so its state is worked out again,
    // after the items have caught up.
    setAssets();
}

void RecipeBase::afterRequest(const ServerRequest& request) {
    // Any code but 1 counts as nothing made: the buttons and the stock updates come back before
    // the reason is explained.
    if (request.code() != 1) {
        SoundPlayer::PlaySound("effects/error");
        setTopButtons(true);
        unlock();
        return explainNothingMade(request, *_craftingRecipe);
    }
    AnalyticsManager::LogEvent("vv_decoration_complete", Map{{"craftable_id", _craftingRecipe->nodeId()}});
    // Nothing is unlocked on this path, so the items are still paused when the animation starts. A
    // reply without a usable numCrafted counts as 1.
    startAnimation(Convert::integer32(request["numCrafted"]).value_or(1));
}

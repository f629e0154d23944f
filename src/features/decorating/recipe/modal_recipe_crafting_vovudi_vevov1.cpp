/*
 * Plays one craft over the decorating dialog: it lays out the recipe, sends the order to the
 * server, hammers, and pays out. A tap goes through tapCraft() to the server, and the reply
 * reaches afterRequest() of the base class; startAnimation() shows the craft and hands over to
 * animatePayout(). Two conditions guard the way: locked() holds back taps and updates during a
 * craft, and `_holdsPause` tells whether the pause on the decorating dialog is this recipe's own.
 * That pause is given back once for each time it is taken, whether by the payout or by closing.
 */
#include "features/decorating/recipe/modal_recipe_crafting_vovudi_vevov1.hpp"

#include "base/time/random.hpp"
#include "common/audio/sound_player.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "features/decorating/dialog/modal_vovudi_vevov.hpp"
#include "features/decorating/dialog/paying_reply.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/items/chicklet_vovudi_vevov.hpp"
#include "features/decorating/recipe/chicklet_crafting_item_vovudi_vevov.hpp"
#include "features/decorating/recipe/shared_craft_all_toggle.hpp"
#include "features/decorating/scroller/room_host.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/root/game.hpp"

using RecipeDialog = ModalRecipeCraftingVovudiVevov1;

const ClassInfo RecipeDialog::info(
    "ModalRecipeCraftingVovudiVevov1", &ModalRecipeCrafting1::info, makes<RecipeDialog>(),
    {field("_host", &RecipeDialog::_host),
     field("_panel", &RecipeDialog::_panel),
     field("_mallet", &RecipeDialog::_mallet),
     field("_craftAllToggle", &RecipeDialog::_craftAllToggle),
     field("_craftAllCanvas", &RecipeDialog::_craftAllCanvas),
     field("_buttonController", &RecipeDialog::_buttonController),
     field("_hammerStates", &RecipeDialog::_hammerStates),
     field("_craftButtonText", &RecipeDialog::_craftButtonText),
     field("_missing", &RecipeDialog::_missing),
     field("_finished", &RecipeDialog::_finished),
     field("_scaleObjects", &RecipeDialog::_scaleObjects),
     field("_inventoryToast", &RecipeDialog::_inventoryToast),
     field("_toastCanvas", &RecipeDialog::_toastCanvas),
     field("_decorationScrollTarget", &RecipeDialog::_decorationScrollTarget),
     field("_craftParticles", &RecipeDialog::_craftParticles),
     field("_confettiEffect", &RecipeDialog::_confettiEffect),
     field("_decorCraftedSfx", &RecipeDialog::_decorCraftedSfx),
     field("_ingredientsTweenSfx", &RecipeDialog::_ingredientsTweenSfx),
     field("_rewardsTweenSfx", &RecipeDialog::_rewardsTweenSfx),
     field("_knockSfx", &RecipeDialog::_knockSfx),
     field("_postCraftCallbackInsertPoint", &RecipeDialog::_postCraftCallbackInsertPoint),
     field("_inventoryAnimateSpeed", &RecipeDialog::_inventoryAnimateSpeed),
     field("_inventoryAnimateDelay", &RecipeDialog::_inventoryAnimateDelay)},
    {method("tapClose", &RecipeDialog::tapClose), method("disableSharedToast", &RecipeDialog::disableSharedToast)});

// These states have no behaviour here. They name the looks between which setAssets() and
// handleCraftAllToggle() choose.
class RecipeDialog::StateCanCraft : public MonoState {};
class RecipeDialog::StateCantCraft : public MonoState {};
class RecipeDialog::StateHammerOn : public MonoState {};
class RecipeDialog::StateHammerOff : public MonoState {};

namespace {
const DialogSample onlyInARoom("modal_vovudi_vevov_recipe_crafting", nullptr);
}

// Opening and closing

void RecipeDialog::Make(const Recipe& recipe, Step<RecipeDialog> initialization, const Text& key) {
    // The dialog may be built after this call has returned, when the references in `recipe` could
    // be stale. So the closure copies the nodes and keeps the other three as Refs; if one of those
    // is gone by then, the dialog destroys itself and `initialization` is not called.
    MonoModal::Make<RecipeDialog>(
        [op = Ref(&recipe.op), area = recipe.area, room = recipe.room, node = recipe.recipe, modal = Ref(&recipe.modal),
         chicklet = Ref(&recipe.chicklet), initialization](RecipeDialog& dialog) {
            if (!op || !modal || !chicklet) return dialog.object().destroy();
            dialog.initialize({*op, area, room, node, *modal, *chicklet});
            if (initialization) initialization(dialog);
        },
        key);
}

RecipeDialog& RecipeDialog::initialize(const Recipe& recipe) {
    _op = &recipe.op;
    _activeAreaNode = recipe.area;
    _activeRoomNode = recipe.room;
    _craftingRecipe = recipe.recipe;
    _modal = &recipe.modal;
    _chickletRecipe = &recipe.chicklet;
    // The pause counts as held from the start, although setPause() is not called here. The first
    // craft therefore takes no second one, and the first releasePause() gives this one back.
    _holdsPause = true;
    _op->onEnded.add(this, [this] { close(); });
    _modal->onClose.add(this, [this] { close(); });
    // The server may refuse to finish the room.
    _modal->listenerPauseUpdated.add(this, [this] {
        // While this recipe holds the pause, an update says nothing about the room. Once it has
        // let go and no other pause is left, the buttons may answer again.
        if (!_holdsPause && !_modal->listenersPaused()) answerAgain();
    });
    _modal->setAnimationScreenIgnoreTop(true);

    populateData();
    setAssets();
    setTopButtons(true);
    // Both directions share one handler, which ignores the bool and asks craftsAll() instead: a
    // switch that is on counts for nothing while fewer than two pieces can be made.
    _craftAllToggle->actionToggleOn = _craftAllToggle->actionToggleOff =
        whileAlive(this, [this](bool) { handleCraftAllToggle(craftsAll()); });
    // Amounts also change through the craft itself. Refreshing while locked would alter the button
    // and the hints under the running animation, so those updates are skipped.
    Game::Me()->getRowSet("crafting_items")->onUpdate.add(this, [this](auto&&...) {
        if (!locked() && !closing()) setAssets();
    });
    _craftingRecipe->craftingPRow()->onUpdate.add(this, [this](TabulonRow*) {
        if (locked() || closing()) return;
        if (_craftingRecipe->crafts() > 0) _chickletRecipe->disableDim();  // ordered before he came back
    });
    return *this;
}

void RecipeDialog::make() {
    ModalRecipeCrafting1::make();
    tween::moveXTo(_panel, _panel->anchoredPosition().x + 260, 0.4).from().ease(Ease::OutBack);
    _rootCanvas->setAlpha(0);
    tween::fadeTo(_rootCanvas, 1, 0.2);
}

void RecipeDialog::populateData() {
    _craftingRecipe->crafts() < 1 ? _chickletRecipe->enableDim() : _chickletRecipe->disableDim();
    constexpr float belowTheHeader = 326, gap = 40;
    // The tag stands 40 above the picture but no higher than 326, and the mallet 110 beyond its
    // right edge, counting at most 200 for the half width. With the piece at (-300, 0) and a
    // picture of 500 by 400, the tag gets y = 240 and the mallet x = -300 + 200 + 110 = 10.
    Vec2 piece = _targetAnchor->anchoredPosition();
    Vec2 half = _chickletRecipe->picture().size() / 2;
    _tagCanvas->object().setAnchoredPosition({piece.x, std::min(piece.y + half.y + gap, belowTheHeader)});
    _mallet->setAnchoredPosition(piece + Vec2{std::min(half.x, 200.f) + 110, 0});
    setDecorState();
    createIngredients();
    _chickletRecipe->setPayout(_craftingRecipe->nodeRow()->getZML("payout"));
}

void RecipeDialog::setAssets() {
    ModalRecipeCrafting1::setAssets();
    canAfford() ? (void)_buttonController->toState<StateCanCraft>()
                : (void)_buttonController->toState<StateCantCraft>();
    bool stands = _craftingRecipe->crafts() > 0;
    // At most one of the two hints shows. A piece that stands already gets no word about missing
    // supplies, and once two or more can be made, the craft-all switch replaces the hint that it
    // can be made again.
    _missing->setActive(!canAfford() && !stands);
    _finished->setActive(stands && !canCraftMulti());
    if (_activeRoomNode->canCraft() || _craftingRecipe->worthMaking() == 0) _tagCanvas->setAlpha(0);
    enableCraftAll();
    handleCraftAllToggle(craftsAll());
}

void RecipeDialog::setPause() {
    // The exchange makes this harmless to repeat: a second call while the pause is held adds none,
    // so a single release is enough.
    if (!std::exchange(_holdsPause, true)) _modal->setPause();
}

// A later pause is the room's own.
void RecipeDialog::releasePause() {
    if (std::exchange(_holdsPause, false) && _modal) _modal->releasePause();
}

void RecipeDialog::answerAgain() {
    if (locked()) unlock();
    setTopButtons(true);
}

bool RecipeDialog::roomIsBusy() const {
    // If the listeners are still paused after this recipe has let go, somebody else holds them.
    // While `_holdsPause` is set, that cannot be told apart, and the answer is no.
    return !_holdsPause && _modal && _modal->listenersPaused();
}

void RecipeDialog::processInput() {
    if (_canUseBackButton) close();
}

void RecipeDialog::close() {
    if (closing()) return;
    // This comes before releasePause(), because the release may let the room close this dialog
    // again; the second call then ends at the check above.
    setClosing();
    releasePause();
    _rootCanvas->setInteractable(false);
    _rootCanvas->setTakesTaps(false);
    onLeaving();
    Sequence(this).append(tween::fadeTo(_rootCanvas, 0, 0.15)).call([this] { MonoModal::close(); });
}

void RecipeDialog::setNonVisible() {
    // Hides the recipe without closing it. The payout sequence is cut here, so the amounts that
    // its remaining steps would have settled are reset below.
    _paying.kill();
    _rootCanvas->setInteractable(false);
    _rootCanvas->setTakesTaps(false);
    tween::fadeTo(_rootCanvas, 0, 0.2);
    if (_paid) SharedInventoryToast1::ResetAmounts(*_paid);
    _inventoryToast->clear();
    if (_modal) _modal->setAnimationScreenIgnoreTop(false);
}

void RecipeDialog::disableSharedToast() {
    _inventoryToast->object().setActive(false);
}

void RecipeDialog::onDestroyed() {
    if (_modal) _modal->setAnimationScreenIgnoreTop(false);
    // Repeated from setNonVisible(), since a dialog can go without passing through there. `_paid`
    // is empty as long as nothing was crafted.
    if (_paid) SharedInventoryToast1::ResetAmounts(*_paid);
    MonoModal::onDestroyed();
}

// Craft-all

int32_t RecipeDialog::getCraftAllAmount() const {
    return _craftingRecipe->worthMaking();
}

void RecipeDialog::enableCraftAll() {
    bool several = canCraftMulti();
    _craftAllCanvas->setAlpha(several ? 1 : 0);
    _craftAllCanvas->setTakesTaps(several);
}

// The switch stays as the player has left it, also while there is nothing to repeat.
bool RecipeDialog::craftsAll() const {
    return _craftAllToggle->isOn() && canCraftMulti();
}

void RecipeDialog::handleCraftAllToggle(bool on) {
    if (_hammerStates)
        on ? (void)_hammerStates->toState<StateHammerOn>() : (void)_hammerStates->toState<StateHammerOff>();
    jiggleCraftButton();
    // The text is applied afresh before the suffix is added; otherwise each refresh would append
    // another one. With three pieces worth making and the switch on, it ends in " x3".
    _craftButtonText.apply({});
    if (on) _craftButtonText.appendString(" x" + std::to_string(getCraftAllAmount()));
}

void RecipeDialog::jiggleCraftButton() {
    constexpr std::pair<float, double> phases[] = {{0.85f, 0.07}, {1.2f, 0.14}, {0.85f, 0.14}, {1, 0.07}};
    // A quick second tap on the switch must not leave two sets of tweens pulling at the same
    // objects.
    _craftAllGrowShrink.kill();
    _craftAllGrowShrink = Sequence(this);
    double at = 0;
    // The phases start at 0, 0.07, 0.21 and 0.35 seconds and end at 0.42 with scale 1. All objects
    // move together within a phase.
    for (auto [scale, seconds] : phases) {
        for (const Ref<Object>& each : _scaleObjects)
            _craftAllGrowShrink.insert(at, tween::scaleTo(each, scale, seconds).ease(Ease::InOutCubic));
        at += seconds;
    }
}

// Crafting

void RecipeDialog::tapCraft() {
    using Craft = ProgressCraftingLiveOperation::Craft;
    if (locked() || roomIsBusy() || !_op || !_modal || !canAfford()) return;
    // Locking comes before the request, so a second tap is refused while the reply is under way.
    // The pause is taken anew here when an earlier payout has already given it back.
    lock();
    setPause();
    _craftAllToggle->sendStateToServer({});
    auto answered = payingReply(this, _craftingRecipe->nodeRow()->getZML("payout"),
                                [this](const ServerRequest& reply) { afterRequest(reply); });
    _op->craftItem(*_craftingRecipe->nodeRow(), answered, craftsAll() ? Craft::All : Craft::One);
}

void RecipeDialog::startAnimation(int32_t numCrafted) {
    constexpr double payoutAt = 2.5;
    _canUseBackButton = false;
    _paying.kill();
    _paid = _craftingRecipe->nodeRow()->getZML("payout");
    // The toast and the piece show the pay of the whole batch: 50 for one piece becomes 150 when
    // three are made.
    _paid->multiplyBy(static_cast<float>(numCrafted));
    _inventoryToast->object().setActive(true);
    _inventoryToast->clear();
    _inventoryToast->init(_paid);
    _inventoryToast->holdBackPayout();
    _chickletRecipe->setPayout(_paid);
    _bringsLevel = _modal && _modal->levelIsDue();
    playParticles();
    setTopButtons(false);
    tween::fadeTo(_tagCanvas, 0, 0.5);
    SoundPlayer::PlaySoundClip(_ingredientsTweenSfx);

    Sequence craft(this);
    craft.call([this] { _chickletRecipe->craftAnimation(); });
    double at = 0;
    // The supplies leave one after the other at random gaps of 0.1 to 0.35 seconds. An item that
    // needs 2 per piece shows 6 when three pieces are made.
    for (auto& item : _items) {
        item->updateAmount(numCrafted * item->amountRequired());
        craft.insert(at, item->animateToAnchor());
        at += Random::current().number(0.1, 0.35);
    }
    // The hammering is placed backwards from the moment the piece is done. Its tweens last 0.15 +
    // 0.24 + 0.24 + 0.42 + 0.1 = 1.15 seconds, so with the default point of 2 it begins at 0.85.
    // An authored point that is too early gives 0 instead of a negative start.
    Sequence blows = hammering();
    craft.insert(std::max(_postCraftCallbackInsertPoint - blows.duration(), 0.0), blows)
        .insertCall(_postCraftCallbackInsertPoint,
                    [this] {
                        // A first craft brings the piece into colour; a repeated one finds it
                        // coloured already and lets it hop.
                        _chickletRecipe->isDimmed() ? _chickletRecipe->disableDim() : _chickletRecipe->hop();
                        SoundPlayer::PlaySoundClip(_decorCraftedSfx);
                        playPostCraftParticles();
                        _chickletRecipe->craftAnimation();
                    })
        .insertCall(payoutAt, [this] { animatePayout(); });
}

// Three blows, each from further back.
Sequence RecipeDialog::hammering() {
    Sequence blows(this);
    blows.append(tween::scaleTo(_mallet, 1, 0.15).ease(Ease::OutBack));
    // Each pair is the angle to draw back to and the time for that. The strokes all end at 85
    // degrees, so they cover 70, 80 and 105 degrees in the same 0.08 seconds and grow faster.
    for (auto [degrees, seconds] : {std::pair(15.f, 0.16), {5.f, 0.16}, {-20.f, 0.34}})
        blows.append(tween::turnTo(_mallet, degrees, seconds))
            .append(tween::turnTo(_mallet, 85, 0.08).ease(Ease::InQuad))
            .call([this] { knock(); });
    return blows.append(tween::scaleTo(_mallet, 0, 0.1));
}

void RecipeDialog::knock() {
    SoundPlayer::PlaySoundClip(_knockSfx);
    // The stars come from the mallet's first child, so the authored mallet needs at least one.
    Particles::burst("daub-stars", object(), _mallet->childAt(0)->worldPosition()).setSizeFactor(1.6f);
    tween::punchRotation(&_chickletRecipe->picture(), 2.5f, 0.2);
}

void RecipeDialog::playParticles() {
    for (auto& effect : _craftParticles) effect->restart();
}

void RecipeDialog::playPostCraftParticles() {
    for (auto& effect : _craftParticles) effect->stop();
    _confettiEffect->restart();
    _host->praise();
}

void RecipeDialog::animatePayout() {
    constexpr double flight = 0.8, landing = 0.7, toLookAt = 2;
    _toastCanvas->setAlpha(1);
    // Kept in a member so that the next craft or setNonVisible() can cut it short. Whoever does so
    // has to tidy the toast, since the steps at the end will not run.
    _paying = Sequence(this);
    _paying.append(_inventoryToast->animateDown(_inventoryAnimateSpeed))
        .call([this] { _chickletRecipe->flyPayout(_rewardsTweenSfx); })
        .wait(flight)
        .call([this] {
            _inventoryToast->updateInventory();
            // startAnimation() had put the pay of the whole batch here; from now on the piece
            // names the pay of a single craft again.
            _chickletRecipe->setPayout(_craftingRecipe->nodeRow()->getZML("payout"));
        })
        .wait(_bringsLevel ? landing : 0)  // its dialog would come over what still flies
        .call([this] { releasePause(); })  // a room that is finished now closes this, and nothing may open over that
        .wait(toLookAt)
        .call([this] { _inventoryToast->resetInventory(); })
        .wait(_inventoryAnimateDelay)
        .append(_inventoryToast->animateUp(_inventoryAnimateSpeed))
        .call([this] {
            disableSharedToast();
            _canUseBackButton = true;
            _chickletRecipe->decorIdle();
        });
}

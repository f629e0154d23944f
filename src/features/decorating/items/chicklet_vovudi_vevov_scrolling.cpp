#include "features/decorating/items/chicklet_vovudi_vevov_scrolling.hpp"

#include "base/value/convert.hpp"
#include "common/audio/sound_player.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/particles/particles.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "features/decorating/dialog/paying_reply.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/recipe/modal_recipe_crafting_vovudi_vevov1.hpp"
#include "features/decorating/scroller/modal_vovudi_vevov_scroll_single1.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/waiting_veil.hpp"

using TrayItem = ChickletVovudiVevovScrolling;

const ClassInfo TrayItem::info(
    "ChickletVovudiVevovScrolling", &ChickletVovudiVevov::info, makes<TrayItem>(),
    {field("_besideRecipe", &TrayItem::_besideRecipe), field("_rootCanvas", &TrayItem::_rootCanvas),
     field("_lockController", &TrayItem::_lockController), field("_craftButton", &TrayItem::_craftButton),
     field("_craftAllButton", &TrayItem::_craftAllButton), field("_craftAllButtonText", &TrayItem::_craftAllButtonText),
     field("_craftAllNotif", &TrayItem::_craftAllNotif), field("_craftParticles", &TrayItem::_craftParticles),
     field("_craftParticles2", &TrayItem::_craftParticles2), field("_unlockSfx", &TrayItem::_unlockSfx),
     field("_decorCraftedSfx", &TrayItem::_decorCraftedSfx), field("_rewardsTweenSfx", &TrayItem::_rewardsTweenSfx),
     field("_craftInterval", &TrayItem::_craftInterval), field("_craftInterval2", &TrayItem::_craftInterval2),
     field("_walletAnimateSpeed", &TrayItem::_walletAnimateSpeed),
     field("_walletAnimateDelay", &TrayItem::_walletAnimateDelay)},
    {method("tapAllCraft", &TrayItem::tapAllCraft)});

void TrayItem::setupChicklet(const Data& data, SharedInventoryToast1* wallet) {
    ChickletVovudiVevov::setupChicklet(data, wallet);
    if (_isRoom) setLockState();
    if (!_craftAllButton) return;
    Game::Me()->getRowSet("crafting_items")->onUpdate.add(this, [this](auto&&...) { setCraftAll(); });
    _modal->listenerPauseUpdated.add(this, &TrayItem::setCraftAll);
    restWhileAsked(*_craftAllButton, "CraftingRecipe", {{"craftingRecipeId", _node->nodeId()}});  // by its recipe
    setCraftAll();
}

// The counters must not go on waiting for a payout that will never fly.
void TrayItem::onDestroyed() {
    if (_craftAllButton.assigned() && _displayPayout) SharedInventoryToast1::ResetAmounts(*_displayPayout);
    ChickletVovudiVevov::onDestroyed();
}

ModalVovudiVevovScrollSingle1* TrayItem::scroller() const {
    return dynamic_cast<ModalVovudiVevovScrollSingle1*>(_modal.get());
}

void TrayItem::fadeRoot(const Action& callback) {
    _rootCanvas->setAlpha(0);
    if (callback) callback();
}

// A room's lock

void TrayItem::setLockState() {
    _lockController->setActive(!_node->isUnlocked());
    if (!_node->isUnlocked()) enableDim();
    setDescriptionText();
}

void TrayItem::disableDescription() {
    if (!_lockedDescription) return;
    _lockedDescription->setActive(!_lockedDescription->activeSelf());
    tween::punchRotation(_lockController, 12, 0.5).from(0.f);
}

void TrayItem::requestAnimation() {
    if (scroller() && scroller()->areaAnim() && _modal->modalAreaCraftState())
        scroller()->nextAreaChicklet = this;
    else
        ChickletVovudiVevov::requestAnimation();
}

void TrayItem::animateUnlockRoom() {
    _animating = true;
    _lockedDescription->setActive(false);
    determineState();
    Sequence(this)
        .wait(1.5)
        .append(scroller()->scrollToRoomSequence(*_node, 1))
        .call([this] { openLock(); })
        .wait(3)
        .call([this] {
            _animating = false;
            _modal->onRoomUnlock();
            _modal->releasePause();
        });
}

// It rattles, bursts and falls, and the room's colours come.
void TrayItem::openLock() {
    SoundPlayer::PlaySoundClip(_unlockSfx);
    Sequence(this)
        .append(tween::shakeRotation(_lockController, 0.6, {.strength = {16, 16}, .vibrato = 16, .fade = false}))
        .join(tween::scaleTo(_lockController, 1.4f, 0.6))
        .call([this] {
            Particles::burst("star-burst", object(), _lockController->worldPosition());
            disableDim();
            tween::punchScale(&object(), {0.04f, 0.04f}, 0.6, 5);
        })
        .append(tween::moveBy(_lockController, {50, -300}, 0.6).ease(Ease::InBack))
        .join(tween::turnBy(_lockController, -50, 0.6).ease(Ease::InQuad))
        .join(tween::fadeTo(_lockController, 0, 0.6).ease(Ease::InCubic))
        .call([this] { _lockController->setActive(false); });
}

// A decoration's hammer

int32_t TrayItem::getCraftAmount() const {
    return _node->worthMaking();
}

// What stands already steps back behind what is still missing.
void TrayItem::setCraftAll() {
    if (paused()) return;
    _tags->setScale(_node->crafts() == 0 ? 1 : 0.8f);
    int32_t amount = getCraftAmount();
    _craftAllButton->object().setActive(amount > 0);
    _craftAllButtonText->setText("x" + std::to_string(amount));
    _craftAllNotif->setActive(_node->crafts() == 0);
    _craftAllButtonText->setFontMaterial(_node->crafts() == 0 ? "leaf" : "violet");
}

void TrayItem::tapAllCraft() {
    if (paused() || getCraftAmount() == 0) return;
    _modal->setPause();
    _modal->lastVisitDecorationNode = _node;
    auto answered = payingReply(this, _displayPayout, [this](const ServerRequest& reply) { afterRequest(reply); });
    _op->craftItem(*_node->nodeRow(), WaitingVeil::until(answered, &_modal->object()),
                   ProgressCraftingLiveOperation::Craft::All);
}

void TrayItem::afterRequest(const ServerRequest& reply) {
    if (reply.code() != 1) {
        SoundPlayer::PlaySound("effects/error");
        _modal->releasePause();
        return explainNothingMade(reply, *_node);
    }
    TabulonMLPtr paid = _node->nodeRow()->getZML("payout");
    paid->multiplyBy(static_cast<float>(Convert::integer32(reply["numCrafted"]).value_or(1)));
    _craftAllButton->object().setActive(false);
    _animating = true;
    // These wait until this piece stands.
    bool leadsOn = _node->getParentNode()->canCraft() || _modal->levelIsDue();
    if (!leadsOn) _modal->releasePause();
    animatePayout(paid);

    SoundPlayer::PlaySoundClip(_decorCraftedSfx);
    for (auto& effect : _craftParticles) effect->restart();
    Sequence making(this);
    making.append(tween::shakeRotation(&picture(), _craftInterval, {.strength = {2.5f, 2.5f}, .fade = false}))
        .call([this] {
            for (auto& effect : _craftParticles2) effect->restart();
            isDimmed() ? disableDim() : hop();
        })
        .wait(_craftInterval2)
        .call([this] {
            flyPayout(_rewardsTweenSfx);
            _animating = false;
            _modal->listenerPauseUpdated();
        });
    if (leadsOn) making.wait(1.5).call([this] { _modal->releasePause(); });
}

// The strip is for the piece that was made last: what an earlier one still has in the air is counted by then.
void TrayItem::animatePayout(const TabulonMLPtr& paid) {
    constexpr float flight = 1;
    SharedInventoryToast1* strip = _wallet.get();
    Tweens::current().kill(strip);
    strip->resetInventory();
    strip->init(paid);
    strip->holdBackPayout();
    Sequence(strip)
        .append(strip->animateDown(_walletAnimateSpeed))
        .wait(_craftInterval + _craftInterval2 - _walletAnimateSpeed + flight)
        .call(whileAlive(this, [strip] { strip->updateInventory(); }))
        .wait(1)
        .call([strip] { strip->resetInventory(); })
        .wait(_walletAnimateDelay)
        .append(strip->animateUp(_walletAnimateSpeed));
}

void TrayItem::openCraftingModal() {
    _modal->lastVisitDecorationNode = _node;
    scroller()->setRectMovementType(_modal->decorTray(), ScrollView::Movement::Free);
    ModalRecipeCraftingVovudiVevov1::Make(
        {*_op, *_modal->activeAreaNode(), *_modal->activeRoomNode(), *_node, *_modal, *this},
        whileAlive(this, [this](ModalRecipeCraftingVovudiVevov1& recipe) {
            showForRecipe(true);
            recipe.onLeaving.add(this, [this] {
                showForRecipe(false);
                scroller()->setRectMovementType(_modal->decorTray(), ScrollView::Movement::Elastic);
            });
            afterSeconds(0.1, whileAlive(&recipe, [this, &recipe] {
                             if (recipe.closing()) return;
                             scroller()->scrollToDecoration(*_node, recipe.decorationScrollTarget(), 1);
                         }));
        }));
}

// The recipe has a button and a sash of its own.
void TrayItem::showForRecipe(bool open) {
    _craftButton->setEnabled(!open);
    centreTags(open);
    for (const Ref<CanvasGroup>& part : _besideRecipe) tween::fadeTo(part, open ? 0 : 1, 0.2);
}

/*
 * Shows one supply's stock against the amount a recipe needs, and animates its spending. init
 * stores the row and the needed amount and subscribes to the crafting item rows; from then on
 * followStock reads the stock and setAmount draws it. Pausing cuts that path, so that updateAmount
 * can count the shown number down by itself, and unpausing returns to the real stock.
 * animateToAnchor builds a flight for a copy of the picture and hands the sequence to the caller.
 */
#include "features/decorating/recipe/chicklet_crafting_item_vovudi_vevov.hpp"

#include "base/text/format.hpp"
#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/user/user.hpp"
#include "display/tokens/rarity_slot.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/shed/modal_supply_info.hpp"
#include "features/decorating/shed/supply_cells.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/root/game.hpp"
#include "fx/flight/flying_art.hpp"
#include "fx/text/polishing_text_tween.hpp"

using Ingredient = ChickletCraftingItemVovudiVevov;

const ClassInfo Ingredient::info(
    "ChickletCraftingItemVovudiVevov", &MonoChicklet::info, makes<Ingredient>(),
    {field("_aquired", &Ingredient::_aquired), field("_target", &Ingredient::_target),
     field("_progress", &Ingredient::_progress), field("_nameText", &Ingredient::_nameText),
     field("_amount", &Ingredient::_amount), field("_textTween", &Ingredient::_textTween),
     field("_redFontColor", &Ingredient::_redFontColor), field("_greenFontColor", &Ingredient::_greenFontColor),
     field("_sprite", &Ingredient::_sprite), field("_content", &Ingredient::_content),
     field("_rarityStates", &Ingredient::_rarityStates),
     field("_backgroundStateController", &Ingredient::_backgroundStateController),
     field("_craftTweenTime", &Ingredient::_craftTweenTime),
     field("_craftTweenScaleUpInterval", &Ingredient::_craftTweenScaleUpInterval),
     field("_craftTweenScaleUpSize", &Ingredient::_craftTweenScaleUpSize),
     field("_craftTweenScaleDownSize", &Ingredient::_craftTweenScaleDownSize),
     field("_craftTweenFadeInsertPoint", &Ingredient::_craftTweenFadeInsertPoint)},
    {method("tapCraftingItem", &Ingredient::tapCraftingItem), method("topMostSet", &Ingredient::topMostSet),
     method("restoreLayerSet", &Ingredient::restoreLayerSet), method("fadeItem", &Ingredient::fadeItem),
     method("hideAmount", &Ingredient::hideAmount)});

class Ingredient::StateDefault : public MonoState {};
class Ingredient::StatePremium : public MonoState {};

void Ingredient::init(TabulonMLLeafCell& cell, const TypeRowPtr& row, Object* targetDest,
                      ProgressCraftingLiveOperation& op, const CraftingNode& node) {
    _op = &op;
    _typeRow = row;
    _targetDest = targetDest;
    // This and _typeRow must be set before followStock runs below, which compares the stock with
    // the needed amount.
    _amountRequired = Helpers::ToInt32(cell.target());
    rarity = row->getInt("rarity");
    itemPath = row->getString("sprite");
    object().setName(row->getString("name"));
    if (_nameText) _nameText->setText(row->getString("name"));
    Helpers::SetContent(_sprite.get(), itemPath);
    _rarityStates->show(row);
    if (_backgroundStateController)
        op.isPremiumRoot(node) ? (void)_backgroundStateController->toState<StatePremium>()
                               : (void)_backgroundStateController->toState<StateDefault>();
    Game::Me()->getRowSet("crafting_items")->onUpdate.add(this, [this](auto&&...) { followStock(); });
    // Draws the first amounts; the subscription acts on later changes.
    followStock();
}

void Ingredient::unpauseAutoUpdate() {
    _pauseAutoUpdate = false;
    // Changes during the pause were skipped and not queued, so the stock is read afresh.
    followStock();
}

void Ingredient::followStock() {
    if (_pauseAutoUpdate) return;
    _currentAmount = stockOf(*_typeRow);
    setAmount();
}

void Ingredient::setAmount() {
    // Exactly enough counts as enough: 5 of 5 is green and in colour, 4 of 5 red and grey.
    bool tooFew = _currentAmount < _amountRequired;
    _aquired->setText(Format::grouped(_currentAmount));
    _target->setText(Format::grouped(_amountRequired));
    for (auto& label : {_aquired, _progress, _target}) label->setColour(tooFew ? _redFontColor : _greenFontColor);
    _sprite->setGrey(tooFew ? 1 : 0);
}

// Call it while updates are paused. If followStock had already brought 8 down to 3, taking off 5
// again would leave -2.
void Ingredient::updateAmount(int32_t amount) {
    using Mode = PolishingTextTween::AnimationMode;
    // Puts the old amount in place without animation, so the count starts there: from 8, spending
    // 5 runs down to 3. setAmount follows at the end, so the colours change after the count and
    // not before.
    _textTween->setValue(_currentAmount, Mode::Never);
    _currentAmount -= amount;
    _textTween->setValue(_currentAmount, Mode::Always, whileAlive(this, [this] { setAmount(); }), 0.25);
}

// The copy belongs to the dialog, so that none is left behind when that closes.
Sequence Ingredient::animateToAnchor() {
    Object& copy = FlyingArt(itemPath).make(_targetDest.get());
    copy.setSize(_sprite->object().size());
    // The copy starts over the item's picture but hangs under the target, so the jump to local
    // zero below ends at the anchor.
    copy.setWorldPosition(_sprite->object().worldPosition());
    copy.setScale(_craftTweenScaleDownSize);
    // Stays hidden until the sequence reaches its first call, as the caller may start the flight
    // later.
    copy.setActive(false);
    Sequence flight(this);
    return flight
        .call([this, flying = Ref(&copy)] {
            flying->setActive(true);
            // With the default times the jump takes 0.5 seconds, growth runs from 0.15 for 0.35
            // and the fade from 0.4 for 0.1, so they end together. Both starting points must stay
            // below _craftTweenTime, or the remaining duration turns negative.
            tween::punchScale(_content, {-0.12f, -0.12f}, 0.3, 4);
        })
        .append(tween::jumpTo(&copy, {}, 140, 1, _craftTweenTime, tween::Space::Local).ease(Ease::InOutQuad))
        .insert(_craftTweenScaleUpInterval,
                tween::scaleTo(&copy, _craftTweenScaleUpSize, _craftTweenTime - _craftTweenScaleUpInterval))
        .insert(_craftTweenFadeInsertPoint, tween::fadeTo(&copy, 0, _craftTweenTime - _craftTweenFadeInsertPoint))
        .call([flying = Ref(&copy)] { flying->destroy(); });
}

void Ingredient::tapCraftingItem() {
    // Before init there is no operation to pass on, and a tap does nothing.
    if (_op) ModalSupplyInfo::Make(*_op, _typeRow);
}

void Ingredient::topMostSet() {
    TransformExtensions::SetCanvasLayer(*_content, CanvasManager::Layer::TopMost, Placement::KeepWorld);
}

void Ingredient::restoreLayerSet() {
    // Counterpart of topMostSet: the content goes back under this item, and keeping its world
    // placement avoids a visible jump.
    _content->setParent(&object(), Placement::KeepWorld);
}

void Ingredient::fadeItem() {
    tween::fadeTo(&_sprite->object(), 0, 0.2);
}

void Ingredient::hideAmount() {
    tween::fadeTo(_amount, 0, 0.2);
}

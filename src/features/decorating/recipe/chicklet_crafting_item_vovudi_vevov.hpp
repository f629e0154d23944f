#pragma once

#include "data/live/row.hpp"
#include "engine/draw/paint/look.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/lists/mono_chicklet.hpp"

class CraftingNode;
class Image;
class Label;
class PolishingTextTween;
class ProgressCraftingLiveOperation;
class RaritySlot;
class TabulonMLLeafCell;

// One supply of a recipe, with how many the player has and how many it takes: grey and red while he is short. A tap
// tells more about it.
class ChickletCraftingItemVovudiVevov : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(TabulonMLLeafCell& cell, const TypeRowPtr& row, Object* targetDest, ProgressCraftingLiveOperation& op,
              const CraftingNode& node);
    int32_t amountRequired() const { return _amountRequired; }
    int32_t rarity = 0;
    Text itemPath;

    // It follows the player's stock, unless it is paused.
    void pauseAutoUpdate() { _pauseAutoUpdate = true; }
    void unpauseAutoUpdate();
    void updateAmount(int32_t amount);  // counts down by so many
    Sequence animateToAnchor();         // a copy of its picture flies

    void tapCraftingItem();

    // For the template's animations.
    Object* getAnimatedObject() const { return _content.get(); }
    void topMostSet();
    void restoreLayerSet();
    void fadeItem();
    void hideAmount();

private:
    class StateDefault;
    class StatePremium;

    void followStock();
    void setAmount();

    // Authored.
    Ref<Label> _aquired, _progress, _target, _nameText;  // "3", "/", "5"
    Ref<Object> _amount, _content;
    Ref<PolishingTextTween> _textTween;
    Colour _redFontColor, _greenFontColor;
    Ref<Image> _sprite;
    Ref<RaritySlot> _rarityStates;
    Ref<MonoStateMachine> _backgroundStateController;
    float _craftTweenTime = 0.5f, _craftTweenScaleUpInterval = 0.15f, _craftTweenScaleUpSize = 1.5f;
    float _craftTweenScaleDownSize = 0.25f, _craftTweenFadeInsertPoint = 0.4f;

    Ref<ProgressCraftingLiveOperation> _op;
    TypeRowPtr _typeRow;
    Ref<Object> _targetDest;
    int32_t _amountRequired = 0, _currentAmount = 0;
    bool _pauseAutoUpdate = false;
};

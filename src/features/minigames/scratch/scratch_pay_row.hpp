#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "engine/draw/sprite.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Image;
class Label;
class MLDisplay;

// A line of a scratch card's pay table: so many of this picture win that prize. The line that the card has come to is
// lit.
class ScratchPayRow : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(int32_t amount, const SpritePtr& picture, const TabulonMLPtr& payout);
    void setLit(bool lit);

private:
    Ref<Label> _neededAmount;
    Ref<Image> _item;
    Ref<MLDisplay> _mLDisplay;
    Ref<Object> _lit;
};

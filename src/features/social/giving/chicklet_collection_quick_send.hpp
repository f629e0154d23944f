#pragma once

#include "features/social/giving/modal_collection_quick_send.hpp"
#include "framework/lists/mono_chicklet.hpp"

class CanvasGroup;
class Image;

// One thing that can be given: by itself, or with others, so many of each.
class ChickletCollectionQuickSend : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(const ModalCollectionQuickSend::GiftBlock& gift, ModalCollectionQuickSend& modal);

    void tapSend();
    void tapAmountIncrease() { choose(_currentSendAmount + 1); }
    void tapAmountDecrease() { choose(_currentSendAmount - 1); }
    int32_t currentSendAmount() const { return _currentSendAmount; }

private:
    void choose(int32_t amount);  // beyond either end it begins at the other
    void showAmount();

    // Authored.
    Ref<Label> _name, _amount, _chosenAmount;
    Ref<Image> _sprite;
    Ref<CanvasGroup> _amountSelector;  // none: one is given at a time
    Ref<Object> _chosenPlate;
    std::vector<Ref<Image>> _stars;

    std::optional<ModalCollectionQuickSend::GiftBlock> _gift;
    Ref<ModalCollectionQuickSend> _modal;
    int32_t _currentSendAmount = 0;
};

#include "features/social/giving/chicklet_collection_quick_send.hpp"

#include "common/content/content_slot.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/selectable.hpp"
#include "framework/buttons/rest_while_asked.hpp"

using GiftCard = ChickletCollectionQuickSend;

const ClassInfo GiftCard::info("ChickletCollectionQuickSend", &MonoChicklet::info, makes<GiftCard>(),
                               {field("_name", &GiftCard::_name), field("_amount", &GiftCard::_amount),
                                field("_chosenAmount", &GiftCard::_chosenAmount), field("_sprite", &GiftCard::_sprite),
                                field("_amountSelector", &GiftCard::_amountSelector),
                                field("_chosenPlate", &GiftCard::_chosenPlate), field("_stars", &GiftCard::_stars)},
                               {method("tapSend", &GiftCard::tapSend),
                                method("tapAmountIncrease", &GiftCard::tapAmountIncrease),
                                method("tapAmountDecrease", &GiftCard::tapAmountDecrease)});

void GiftCard::init(const ModalCollectionQuickSend::GiftBlock& gift, ModalCollectionQuickSend& modal) {
    _gift = gift;
    _modal = &modal;
    _currentSendAmount = 0;
    _name->setText(gift.pRow->getString("name"));
    _amount->setText("x" + gift.pRow->getString("amount").string());
    Helpers::SetContent(_sprite.get(), gift.pRow->getObject("sprite"));
    for (size_t i = 0; i < _stars.size(); ++i)
        _stars[i]->setColour(static_cast<int32_t>(i) < gift.tRow->getInt("rarity") ? Colour::hex(0xFFC247)
                                                                                   : Colour::white.withAlpha(0.4f));
    restWhileAsked(*object().child("giveOne")->get<Selectable>(), "GiftingSendAmount");
    showAmount();
}

void GiftCard::tapSend() {
    if (_modal) _modal->send(*_gift);
}

void GiftCard::choose(int32_t amount) {
    int32_t held = _gift->pRow->getInt("amount");
    _currentSendAmount = amount > held ? 0 : amount < 0 ? held : amount;
    showAmount();
    tween::scaleTo(_chosenAmount->object(), 1, 0.25).from(1.35f).ease(Ease::OutBack);
    if (_modal) _modal->updateCachedValues(_gift->id(), _currentSendAmount);
}

void GiftCard::showAmount() {
    if (!_amountSelector) return;
    _amountSelector->setAlpha(_currentSendAmount == 0 ? 0.5f : 1);
    _chosenPlate->setActive(_currentSendAmount > 0);
    _chosenAmount->setText(std::to_string(_currentSendAmount));
}

#pragma once

#include "bingo/card/card_item.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Image;
class Label;

// A prize with its amount in a list, such as that of all that still lies on the cards. A tap tells what it is.
class ChickletCardItemDisplay : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(const CardItem& item) { init(item, item.target()); }
    void init(const CardItem& item, int32_t amount);
    void init(int32_t typeId, int32_t target, bool isCellPrize);  // else a currency
    void tapDescription();

private:
    void show(const Text& sprite, const Text& rowSet, int32_t rowKey, int32_t amount);

    // Authored.
    Ref<Image> _icon;
    Ref<Label> _amount;

    Text _rowSet;
    int32_t _rowKey = 0, _totalAmount = 0;
};

// So many of one prize.
class CardItemDisplayData {
public:
    CardItemDisplayData(CardItemPtr cardItem, int32_t amount) : _cardItem(std::move(cardItem)), _amount(amount) {}
    const CardItem& cardItem() const { return *_cardItem; }
    int32_t cardItemId() const { return _cardItem->rowKey(); }
    int32_t amount() const { return _amount; }
    void setAmount(int32_t amount) { _amount = amount; }

private:
    CardItemPtr _cardItem;
    int32_t _amount;
};

// The same in a list, only to be seen.
class ChickletCardItemDisplay1 : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(const CardItemDisplayData& data);

private:
    // Authored.
    Ref<Image> _icon;
    Ref<Label> _amount;
};

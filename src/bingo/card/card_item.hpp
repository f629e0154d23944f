#pragma once

#include <algorithm>
#include <memory>

#include "base/life/found.hpp"
#include "base/life/ref.hpp"
#include "base/value/value.hpp"

class BingoCardCell;
class CardItem;
class Component;
class SharedCardItem;
class TabulonML;
class TypeRow;

using CardItemPtr = std::shared_ptr<CardItem>;

// What a prize on a cell pays: so much of one row of the player's, and the name of the class that shows it. Items are
// held by shared pointers: first by their card, then by their cell, at last by the player who has collected them.
class CardItem : public Tracked, public std::enable_shared_from_this<CardItem> {
public:
    // The room's multiplier counts only while the setting "reward_multiplier_active" is on.
    enum class Multiply { No, ByRoom };

    explicit CardItem(Map data);            // of a rigged round
    explicit CardItem(Text prefab);         // only to be seen, as the witch's hat is
    CardItem(Map data, Multiply multiply);  // a row of "lo_item_generation"
    CardItem(Text set, int32_t key, const Value& data, int32_t amount, Multiply multiply = Multiply::No);
    CardItem(TabulonML& zml, Text prefab, const Value& data = {});  // what the payout's first token gives

    const Text& prefab() const { return _prefab; }
    const Text& rowSet() const { return _rowSet; }
    int32_t rowKey() const { return _rowKey; }
    const Kept<TypeRow>& type() const { return _type; }  // or none
    const Map& Data() const { return _data; }

    int32_t target() const { return _target; }
    int32_t multiplier() const { return _multiplier; }
    int32_t value() const { return _target * _multiplier; }
    int32_t collectRate() const { return _collectRate; }  // 2 for an event's find while the booster runs
    int32_t found() const { return _multiplier * std::max(_collectRate, 1); }  // by a daub
    std::shared_ptr<TabulonML> getZML() const;                                 // pays the value

    Text checkValue(std::string_view key) const;  // from its data, else from its row, else empty
    Text itemName() const;                        // "Chest" for one that is found, else "Club Balls"
    Text sprite() const;

    Ref<BingoCardCell> cell;
    bool witchHatItem = false;

    // Calls `Make(CardItem*)` of the class that `prefab` names, and keeps what it gives back as the view.
    void createSharedItem();
    template <class View = SharedCardItem>
    View* sharedItem() const {
        return dynamic_cast<View*>(_sharedCardItem.get());
    }

    void onClaimed();
    int32_t itemCountOnTap() const { return _itemCountOnTap; }  // how much of its kind the player had then

private:
    void pointAt(Text set, int32_t key);

    Text _prefab;
    Ref<Tracked> _sharedCardItem;
    Map _data;
    Text _rowSet;
    int32_t _rowKey = 0;
    Kept<TypeRow> _type;
    int32_t _collectRate = 0, _itemCountOnTap = 0;
    int32_t _target = 1, _multiplier = 1;
};

#include "bingo/card/card_item.hpp"

#include <cmath>

#include "base/log/log.hpp"
#include "base/value/convert.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/room/bingo_information.hpp"
#include "common/base/conversions.hpp"
#include "common/content/pictures.hpp"
#include "common/settings/constants.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/types/type_select.hpp"
#include "framework/screens/context.hpp"

namespace {
int32_t roomMultiplier(CardItem::Multiply multiply = CardItem::Multiply::ByRoom) {
    auto* information = multiply == CardItem::Multiply::ByRoom ? Context::Get<BingoInformation>() : nullptr;
    if (!information || !information->bingoRoomSettings()) return 1;
    return static_cast<int32_t>(std::ceil(information->bingoRoomSettings()->getMultiplier()));
}

template <class Token>
std::shared_ptr<Token> firstToken(TabulonML& payout) {
    std::vector<TabulonMLPtr> tokens = payout.tokens();
    return tokens.empty() ? nullptr : std::dynamic_pointer_cast<Token>(tokens.front());
}
}  // namespace

CardItem::CardItem(Map data)
    : _prefab(Convert::text(data["prefab"])), _data(std::move(data)), _multiplier(roomMultiplier()) {}

CardItem::CardItem(Text prefab) : _prefab(std::move(prefab)) {}

CardItem::CardItem(Map data, Multiply multiply) : _data(std::move(data)), _multiplier(roomMultiplier(multiply)) {
    pointAt("lo_item_generation", Helpers::ToInt32(_data["id"]));
    _data.set("rowSet", _rowSet);
    _collectRate = Helpers::ToInt32(_data["collectValue"]);
    _target = Helpers::ToInt32(_data["amount"]);
    if (_type) _prefab = _type->getString("prefab");
}

CardItem::CardItem(Text set, int32_t key, const Value& data, int32_t amount, Multiply multiply)
    : _target(amount), _multiplier(roomMultiplier(multiply)) {
    if (data.ifMap()) _data = *data.ifMap();
    _prefab = _data.has("prefab") ? Convert::text(_data["prefab"]) : Text("SharedDefaultCellPrize");
    pointAt(std::move(set), key);
}

CardItem::CardItem(TabulonML& zml, Text prefab, const Value& data) : _prefab(std::move(prefab)) {
    if (data.ifMap()) _data = *data.ifMap();
    auto token = firstToken<TabulonMLLeafCell>(zml);
    if (!token) return;
    pointAt(token->rowSet(), Helpers::ToInt32(token->rowKey()));
    _target = Helpers::ToInt32(token->target());
    if (_rowSet == "currencies" && _rowKey == Constants::Currencies::ClubBallId) _multiplier = roomMultiplier();
}

void CardItem::pointAt(Text set, int32_t key) {
    _rowSet = std::move(set);
    _rowKey = key;
    _type = TypeSelect::Select(_rowSet, key);
}

Text CardItem::checkValue(std::string_view key) const {
    if (const Value* own = _data.find(key)) return Convert::text(*own);
    return _type && _type->hasColumn(key) ? _type->getString(key) : Text();
}

Text CardItem::itemName() const {
    Text one = _target == 1 && found() == 1 ? checkValue("name_one") : Text();
    return one.empty() ? checkValue("name") : one;
}

Text CardItem::sprite() const {
    Text own = checkValue("sprite");
    if (!own.empty() || !_type || !_type->hasColumn("payout")) return own;
    auto token = firstToken<TabulonMLLeaf>(*_type->getZML("payout"));
    return token ? Helpers::GetSprite(token->data()) : Text();
}

TabulonMLPtr CardItem::getZML() const {
    return TabulonML::Make(List{Map{{"type", "cell"},
                                    {"sprite", sprite()},
                                    {"rowSet", _rowSet},
                                    {"rowKey", _rowKey},
                                    {"column", "amount"},
                                    {"operator", "+="},
                                    {"target", value()}}});
}

void CardItem::createSharedItem() {
    const ClassInfo* kind = ClassInfo::find(_prefab);
    const Method* make = kind ? kind->function("Make") : nullptr;
    if (!make) return Log::error("No class \"" + _prefab.string() + "\" shows prizes on cells.");
    auto view = ConvertType<Ref<Tracked>>::read((*make)(nullptr, {ConvertType<CardItem*>::write(this)}), nullptr);
    _sharedCardItem = dynamic_cast<IPrizeView*>(view.get()) ? view : nullptr;
}

void CardItem::onClaimed() {
    if (auto* active = Context::Get<ActiveCards>())
        _itemCountOnTap = active->player().getItemValueTotal(_rowSet, _rowKey);
}

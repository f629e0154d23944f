#include "features/decorating/items/room_art.hpp"

#include <numeric>

#include "base/value/convert.hpp"
#include "common/content/content_slot.hpp"
#include "engine/draw/image.hpp"
#include "engine/scene/object.hpp"

namespace {
constexpr Vec2 roomSize{2400, 1440};

Vec2 pairOf(const Value& numbers) {
    const List* both = numbers.ifList();
    if (!both || both->size() != 2) throw GameError("a decoration has no place in its room");
    return {static_cast<float>((*both)[0].number()), static_cast<float>((*both)[1].number())};
}

Vec2 fromTheMiddle(Vec2 point) {
    return {point.x - roomSize.x / 2, roomSize.y / 2 - point.y};
}

Object& addSmallPicture(Object& parent, const CraftingNode& node, Vec2 middle, Vec2 size) {
    Object& made = Object::make("small", &parent);
    made.setAnchoredPosition(middle);
    made.setSize(size);
    Image& image = made.add<Image>();
    image.setTakesTaps(false);
    Helpers::SetContent(&image, node.data().value_or(Map())["small"]);
    return made;
}
}  // namespace

PiecePlace::PiecePlace(const CraftingNode& piece) {
    Map data = piece.data().value_or(Map());
    middle = fromTheMiddle(pairOf(data["at"]));
    size = pairOf(data["size"]);
    tag = fromTheMiddle(pairOf(data["tag"]));
    order = Convert::integer32(data["order"]).value_or(0);
    hangs = Convert::flag(data["hangs"]).value_or(false);
}

std::vector<size_t> RoomArt::drawingOrder(const CraftingNode& room) {
    std::vector<size_t> order(room.childNodes().size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::sort(order, {}, [&](size_t i) { return PiecePlace(room.childNodes()[i]).order; });
    return order;
}

std::vector<Ref<Object>> RoomArt::furnishMiniature(Object& into, const CraftingNode& room) {
    addSmallPicture(into, room, {}, roomSize);
    std::vector<Ref<Object>> pieces(room.childNodes().size());
    for (size_t i : drawingOrder(room)) {
        PiecePlace place(room.childNodes()[i]);
        pieces[i] = &addSmallPicture(into, room.childNodes()[i], place.middle, place.size);
    }
    return pieces;
}

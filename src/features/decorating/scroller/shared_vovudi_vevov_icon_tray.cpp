/*
 * Keeps a tray's items and finds, adds, arranges or fades them. A room's tray needs makePlaces()
 * before furnish(), which indexes the items and moves their pictures to a parent of their own.
 * From then on an item and its picture are separate objects, so singleOut() treats both.
 */
#include "features/decorating/scroller/shared_vovudi_vevov_icon_tray.hpp"

#include "engine/motion/fade.hpp"
#include "engine/ui/button.hpp"
#include "features/decorating/items/chicklet_vovudi_vevov.hpp"
#include "features/decorating/items/room_art.hpp"

using IconTray = SharedVovudiVevovIconTray;

const ClassInfo IconTray::info("SharedVovudiVevovIconTray", &Component::info, makes<IconTray>(),
                               {field("_chicklets", &IconTray::_chicklets), field("_piece", &IconTray::_piece),
                                field("_pictures", &IconTray::_pictures)});

ChickletVovudiVevov* IconTray::find(int32_t nodeId) const {
    for (const auto& item : _chicklets)
        if (item && item->node() && item->node()->nodeId() == nodeId) return item.get();
    return nullptr;
}

void IconTray::makePlaces(size_t count) {
    // Only tops up, so a repeated call with the same count adds nothing.
    while (_piece && _chicklets.size() < count) {
        Object& place = _piece.get()->copy(&object());
        _chicklets.emplace_back(place.get<ChickletVovudiVevov>());
        place.setName("piece" + std::to_string(_chicklets.size()));
    }
}

void IconTray::furnish(const CraftingNode& room) {
    for (size_t i : RoomArt::drawingOrder(room)) {
        Object& picture = _chicklets[i]->picture();
        // Read before the parent changes: an item at (300, 100) with its picture at (20, -10)
        // gives (320, 90). A second call would add the item's place again.
        Vec2 place = _chicklets[i]->object().anchoredPosition() + picture.anchoredPosition();
        picture.setParent(_pictures.get());
        picture.setAnchoredPosition(place);
    }
}

void IconTray::singleOut(const ChickletVovudiVevov* chosen, double seconds) {
    for (const auto& item : _chicklets)
        for (Object* part : {&item->object(), &item->picture()}) {
            // With one chosen, even its own buttons are disabled; with none, everything fades in
            // and the buttons work again.
            tween::fadeTo(part, !chosen || item.get() == chosen, seconds);
            for (Button* button : part->getAllBelow<Button>(true)) button->setEnabled(!chosen);
        }
}

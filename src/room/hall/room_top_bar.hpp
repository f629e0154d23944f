#pragma once

#include <optional>

#include "engine/scene/component.hpp"

// The counters above the cards, which are its children. Two rows of cards are short of height, and a long phone has
// width to spare: there the card placer has the counters stand in a column beside the cards.
class RoomTopBar : public Component {
    REGISTERED_CLASS
public:
    float columnWidth() const { return _columnWidth; }
    void standInColumn(float right);  // where the column ends, from the middle of the room
    void lieInRow();
    std::optional<Rect> freeBelow() const;  // in the column, while they stand there; in the world

    // On a tablet the cards may leave a gap below the row. Gives how far below the room's upper edge something so high
    // hides neither; 0 where it does not fit.
    void leaveGap(float height) { _gap = height; }
    float placeInGap(float height) const;

private:
    // Authored.
    float _columnWidth = 330, _columnTop = -190, _columnStep = 150;
    float _rowEnd = 122;  // from the room's upper edge

    float _gap = 0;

    struct Place {
        Ref<Object> counter;
        Vec2 inRow;
    };
    std::vector<Place> _moved;
};

#pragma once

#include "engine/scene/component.hpp"
#include "engine/template/template.hpp"

class ChickletVovudiVevov;
class CraftingNode;

// On a tray of the decorating dialog: its items, one for each room or decoration, in the order of their nodes.
class SharedVovudiVevovIconTray : public Component {
    REGISTERED_CLASS
public:
    const std::vector<Ref<ChickletVovudiVevov>>& chicklets() const { return _chicklets; }
    ChickletVovudiVevov* find(int32_t nodeId) const;  // or none

    // A room's tray comes empty, and is given a place for each decoration.
    void makePlaces(size_t count);

    // Takes the decorations' pictures behind all tags, in the artist's order.
    void furnish(const CraftingNode& room);
    // All decorations but one fade away; with none they come back.
    void singleOut(const ChickletVovudiVevov* chosen, double seconds);

private:
    // Authored.
    std::vector<Ref<ChickletVovudiVevov>> _chicklets;  // of rooms
    TemplateRef _piece;
    Ref<Object> _pictures;
};

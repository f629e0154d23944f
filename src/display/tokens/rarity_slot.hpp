#pragma once

#include "data/types/type_row.hpp"
#include "engine/draw/image.hpp"
#include "engine/scene/object.hpp"

// The frame around an item, which tells how rare it is: by its colour, and by one star for each step.
class RaritySlot : public Component {
    REGISTERED_CLASS
public:
    RaritySlot() : Component(Steps::None) {}
    void show(const TypeRowPtr& item);  // what has no rarity is of the lowest

private:
    // Authored.
    Ref<Image> _slot;
    Ref<Object> _stars;  // holds as many as there are steps
};

#pragma once

#include "data/live/row.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Image;
class Label;
class MonoTray2;

// One power-up and how many of it the player has, as it changes. A tap tells what it does.
class ChickletInventoryItem : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(const TypeRowPtr& tRow);
    void updateRow(const TabulonRow& row);
    void onTap();

private:
    // Authored.
    Ref<Label> _amount, _nameLocalized;
    Ref<Image> _icon;

    int32_t _id = -1;
};

// All power-ups of the game in a tray.
class SharedInventoryPromotion : public Component {
    REGISTERED_CLASS
public:
    static SharedInventoryPromotion* Make();

private:
    void onCreated() override;

    Ref<MonoTray2> _monoTray;  // authored
};

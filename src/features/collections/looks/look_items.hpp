#pragma once

#include "common/localization/text_localized.hpp"
#include "data/live/row.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Button;
class CanvasGroup;
class Image;
class Label;
class MonoStateMachine;
class User;

// A look as a tile: grey while the player lacks it, marked while he wears it. A tap opens ModalCustomizationInfo. One
// with a preset look only shows it.
class ChickletTokenCustomization : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(const TypeRowPtr& tRow, User& who);
    void init(int32_t customizationId);  // a preset
    const TypeRowPtr& customizationType() const { return type(); }
    void tapCustomizationInfo();

    class StateEquipped;
    class StateNotEquipped;
    class StateLocked;

private:
    void onStarted() override;
    void updateSlot();

    // Authored.
    Ref<Image> _icon;  // with a canvas group
    Ref<MonoStateMachine> _stateController;
    bool disableTap = false;
    int32_t presetCustomizationId = 0;

    Ref<Tracked> _who;
    ScopedConnection _slotChanges;
};

// A look in a list: its tile, its name, the level that has brought it, and a button that puts it on.
class ChickletCustomizationItem : public MonoChicklet {
    REGISTERED_CLASS
public:
    using MonoChicklet::initData;
    void initData(const TypeRowPtr& row) override;
    void tapEquip();
    void setNonVisiable();
    void setVisible();  // name and button fade in

private:
    void updateSlot();

    // Authored.
    Ref<ChickletTokenCustomization> _tile;
    Ref<Label> _name;
    TextLocalized _reason;
    Ref<CanvasGroup> _nameGroup, _equipGroup;
    Ref<Button> _equipButton;
};

#pragma once

#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class ChickletTokenCustomization;
class Label;
class User;

// One look, large, with its name and what it is or how to get it. Arrows go round through the others of its group, and
// the player can put on one that he has.
class ModalCustomizationInfo : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    // Nothing, while one is open.
    static void Make(const TypeRowPtr& tRow, User& who, Step<ModalCustomizationInfo> initialization = {},
                     const Text& prefabKey = "modal_customization_info");

    void make() override;
    void tapNext(bool next);
    void tapEquip();

private:
    void fill();
    void setButton();
    User* who() const;

    // Authored.
    Ref<ChickletTokenCustomization> _tile;
    Ref<Label> _name, _description;
    Ref<Button> _equipButton;

    TypeRowPtr _shown;
    std::vector<TypeRowPtr> _looks;  // the one that was worn first, the others by name
    Ref<Tracked> _who;
};

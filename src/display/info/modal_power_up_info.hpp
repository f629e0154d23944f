#pragma once

#include "engine/draw/image.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Label;

// Tells what a power-up does, and how many of it the player has.
class ModalPowerUpInfo : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(int32_t powerUpId, Step<ModalPowerUpInfo> initialization = {},
                     const Text& prefabKey = "modal_powerup_info");
    void make() override;

private:
    // Authored.
    Ref<Label> _title, _description, _amountTxt;
    Ref<Image> _currencyImage;

    int32_t _powerUpId = 0;
};

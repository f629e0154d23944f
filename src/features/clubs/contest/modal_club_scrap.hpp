#pragma once

#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class MLDisplay;

// Keepsakes that are left of earlier weeks, and can still be handed in for a little.
class ModalClubScrap : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalClubScrap> initialization, const Text& prefabKey = "modal_club_scrap");
    void init(int32_t scheduleId);  // the running week
    void tapScrap();

private:
    // Authored.
    Ref<MLDisplay> _grid;
    Ref<Button> _scrap;

    bool _tapped = false;
};

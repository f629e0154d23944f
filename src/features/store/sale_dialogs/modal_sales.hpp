#pragma once

#include "engine/template/template.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class MonoTray2;

// All offers that its row in "prefabs" names, side by side, the first of them large. It closes within `make` when there
// are none, and over the choice of a round.
class ModalSales : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalSales> initialization, const Text& prefabKey);
    void make() override;

private:
    Ref<MonoTray2> _tray;
    TemplateRef _featuredChicklet;
    int32_t _featuredChickletIndex = 0;  // where the large one stands
};

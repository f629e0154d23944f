#pragma once

#include "engine/template/template.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class MonoTray2;

// The game's web store where there is no web: a page inside the game, which gives the free gift away and sells what its
// row in "prefabs" names, for pretend money. What was ordered arrives as it would from the web, when the player comes
// back.
class ModalPracticeWebStore : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make();
    static void SendUnconfirmedOrders();  // that he has paid for when the game last ended
    void make() override;
    void sayPacked();

private:
    // Authored.
    Ref<MonoTray2> _shelf;
    TemplateRef _giftTile;
    Ref<Object> _price, _packed;  // what stands below, before the first order and after it
};

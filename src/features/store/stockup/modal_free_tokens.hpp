#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

// Comes before the shop for whoever is out of tokens: the gifts that wait for him, and a film. It closes once he can
// pay for what he wanted. Whoever takes the last thing and still lacks some goes on to the shop, as by its button.
class ModalFreeTokens : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static bool AnythingWaits();
    static void Make(const TabulonMLPtr& target, Step<ModalFreeTokens> initialization);
    // When it closes: on to the shop, or because he can pay now. Else he has left it.
    bool leadsToShop() const { return _leadsToShop; }
    bool covered() const { return _covered; }

    void make() override;
    void decide();  // whether he can go on, and how
    void tapGift();
    void tapTray();
    void tapWheel();
    void tapShop();

private:
    void showWhatWaits();

    // Authored.
    Ref<Object> _gift, _tray, _wheel;

    TabulonMLPtr _target;
    bool _leadsToShop = false, _covered = false, _goesNext = false;
};

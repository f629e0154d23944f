#pragma once

#include "common/localization/text_localized.hpp"
#include "data/live/row.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class Image;
class MLDisplay;

// A week of clubs is over: where the player's club came in, and what he has won with it.
class ModalClubPrize : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    // When such prizes wait for him: one after the other. `next` follows in any case.
    static void PopUp(Action next = {});

    void make() override;
    void tapClaim();

private:
    static TabulonRowPtr waiting();

    // Authored.
    TextLocalized _textResult;
    Ref<Image> _medal;
    Ref<MLDisplay> _payout;
    Ref<Button> _claim;

    TabulonRowPtr _prize;
};

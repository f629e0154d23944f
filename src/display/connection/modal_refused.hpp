#pragma once

#include "common/localization/text_localized.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

// The server no longer speaks with this version of the game: the way leads to the store, and nowhere else.
class ModalOldVersion : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static ModalOldVersion* Make();
    void goToStore();
    void processInput() override {}
};

// The server lets the player in again at some time, or never. Closes by itself when that time has come, and the game
// goes on where it was stopped.
class ModalUserBanned : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static constexpr int32_t forGood = -1;
    // With the server's time at which the ban ends.
    static ModalUserBanned* Make(const Text& reason, int32_t banTime);
    void make() override;
    void processInput() override {}

private:
    void onDestroyed() override;
    void showTime();

    TextLocalized _textPermanent, _textTime, _textReason;
    Ref<Label> _banTimeDisplay;
    Text _reason;
    int32_t _banTime = forGood;
    TickingTimer _timer;
};

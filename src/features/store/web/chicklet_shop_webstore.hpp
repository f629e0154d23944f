#pragma once

#include "common/audio/clip_field.hpp"
#include "common/localization/text_localized.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Button;

// The web store's tile among the shop's offers: it counts down to the gift that waits there, and then leads to it.
class ChickletShopWebstore : public MonoChicklet {
    REGISTERED_CLASS
public:
    void initialize();  // without a web store the tile goes
    bool isGiftAvailable() const { return state<StateClaimable>(); }
    void tapOpenWebstore();

private:
    class StateClaimable : public MonoState {};
    class StateClaimed : public MonoState {};
    void detectState();

    // Authored.
    Ref<Label> _nextGiftTime;
    Ref<Button> _webStoreButton;
    SoundClipPtr _webStoreSound;
    TextLocalized _localizedText;  // while a gift is ready

    TickingTimer _timer;
};

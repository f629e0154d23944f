#pragma once

#include "common/localization/text_localized.hpp"
#include "features/social/presents/gift_requests.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Image;
class MLDisplay;
class ModalFacebookGifts;
class TabulonML;

// A present from a friend on the social network. Accepting it shows what was in it; then the row goes.
class ChickletFacebookGifts : public MonoChicklet {
    REGISTERED_CLASS
public:
    static inline const PerWorld<Event<>> OnGiftAccepted;

    void init(const GiftRequests::Gift& gift, ModalFacebookGifts& modal);
    const GiftRequests::Gift& gift() const { return _fbGiftData; }

    void tapAcceptNC() { tapAccept({}); }
    void tapAccept(Action callback);  // which is called once, when the row is done
    void tapName();

private:
    class StateAccept;
    class StateAccepting;
    class StateAccepted;
    void accepted(const std::shared_ptr<TabulonML>& payout);
    void end();

    // Authored.
    TextLocalized _textUserSentGift;
    Ref<Image> _picture;
    Ref<MLDisplay> _mlDisplay;

    Ref<ModalFacebookGifts> _fbModal;
    GiftRequests::Gift _fbGiftData;
    Action _callback;
};

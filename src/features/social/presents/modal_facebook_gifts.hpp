#pragma once

#include "common/localization/text_localized.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "features/social/presents/gift_requests.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class ModalFacebookFriendSelect;
class MonoTray2;
class ServerRequest;
class SharedProgressBar;

// The presents of friends on the social network: the player accepts a few each day, asks for more, and as he leaves he
// may send one back to everybody who has sent him one. The server pays, and knows whom he has written to today.
class ModalFacebookGifts : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static inline const PerWorld<Event<>> OnGiftsSent;

    // Who is not on the network yet is asked to connect.
    static void Make(Step<ModalFacebookGifts> initialization = {}, const Text& prefabKey = "modal_facebook_gifts");
    static bool GiftsEnabled();
    static void HasPendingGift(std::function<void(bool)> callback);  // one that may still be accepted today

    void make() override;
    void close() override;
    void tapAsk();
    void tapAcceptAll();

    // From its rows.
    void onChickletAcceptStarted();
    void onChickletAcceptFinished(const Text& requestId);
    void addIdToGiftReturn(const Text& senderId);

private:
    class ParentState;
    class StateLoading;
    class StateReadyMaxGifts;
    class StateReadyNoGifts;
    class StateReadyWithGifts;

    void load();
    void gotExcludes(const ServerRequest& reply);
    void gotRequests(const std::vector<GiftRequests::Gift>& gifts);
    void showGifts();
    void showLimit();
    void timerTick();
    void send(const std::vector<Text>& who);

    // Authored.
    Ref<Object> _acceptAllbutton;
    Ref<Button> _askButton;
    Ref<SharedProgressBar> _barFill;
    Ref<MonoTray2> _tray2;
    Ref<Label> _timerText;

    TabulonMLPtr _giftLimit;
    TickingTimer _resetTimer;
    int32_t _timeLeft = 0;
    std::vector<Text> _excludes;          // whom the player has written to today
    std::vector<Text> _acceptedGiftsIds;  // who gets one back
    std::vector<GiftRequests::Gift> _recievedGifts;
    int _accepting = 0;
    Action _resumeInput;
    Ref<ModalFacebookFriendSelect> _friendSelectModal;
};

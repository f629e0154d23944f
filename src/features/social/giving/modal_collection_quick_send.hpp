#pragma once

#include "common/localization/text_localized.hpp"
#include "data/live/row.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class MonoTray2;
class ServerRequest;
class User;

// Gives things to one player: several keepsakes of the running club collection at once, or one supply.
//     ModalCollectionQuickSend::Make(user);
class ModalCollectionQuickSend : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static constexpr const char* usualKey = "modal_gifting";
    static void Make(User& recipient, Step<ModalCollectionQuickSend> initialization = {},
                     const Text& prefabKey = usualKey);
    static void ChooseAndMake();  // for one of those to whom the player may give something
    ModalCollectionQuickSend& initialize(User& recipient);

    // One thing that the player could give.
    struct GiftBlock {
        TabulonRowPtr pRow;  // how many he has
        TypeRowPtr tRow;     // what it is
        int32_t groupId;

        int32_t id() const { return tRow->id(); }
    };

    void make() override;
    void tapToClubItems();
    void tapToVovudiVevovItems();
    void tapMultiSend();

    // For the rows: one of it, after a question; and how many the player has chosen.
    void send(const GiftBlock& gift);
    void updateCachedValues(int32_t typeId, int32_t amount);

private:
    class ParentState;
    class StateLoading;
    class StateClubCollection;
    class StateVovudiVevovItems;

    static std::vector<GiftBlock> keepsakes();
    static std::vector<GiftBlock> supplies();
    void fill(MonoTray2& tray, std::vector<GiftBlock> gifts, const StringLocalized& nothing);
    static void empty(const Ref<MonoTray2>& tray);
    void showGiftsLeft();
    void sendConfirm(const GiftBlock& gift);
    bool hasChosen() const;  // what he has marked is still his
    void updateSendButton();

    // Authored.
    Ref<MonoTray2> _clubTray, _suppliesTray;
    Ref<Object> _clubHost, _suppliesHost;
    Ref<Object> _noItems, _suppliesInstead, _countdownArea, _designerPassBonus;
    TextLocalized _textNoItems, _textCountdown, _textDesignerPassBonus;
    Ref<Button> _sendButton;
    Ref<Label> _limitLabel;

    Ref<User> _recipient;
    TypeRowPtr _suppliesGroup;
    Map _multiSend;  // type id → amount
    TickingTimer _countdown;
};

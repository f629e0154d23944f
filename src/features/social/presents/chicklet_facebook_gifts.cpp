#include "features/social/presents/chicklet_facebook_gifts.hpp"

#include "common/content/content_slot.hpp"
#include "common/game/session.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/motion/sequence.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/social/presents/modal_facebook_gifts.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/dialogs/refusal.hpp"
#include "net/commands/social/messages.hpp"

using GiftRow = ChickletFacebookGifts;

class GiftRow::StateAccept : public MonoState {};
class GiftRow::StateAccepting : public MonoState {};
class GiftRow::StateAccepted : public MonoState {};

const ClassInfo GiftRow::info("ChickletFacebookGifts", &MonoChicklet::info, makes<GiftRow>(),
                              {field("_textUserSentGift", &GiftRow::_textUserSentGift),
                               field("_picture", &GiftRow::_picture), field("_mlDisplay", &GiftRow::_mlDisplay)},
                              {method("tapAcceptNC", &GiftRow::tapAcceptNC), method("tapName", &GiftRow::tapName)});

void GiftRow::init(const GiftRequests::Gift& gift, ModalFacebookGifts& modal) {
    _fbGiftData = gift;
    _fbModal = &modal;
    _textUserSentGift.apply({Markup::literal(gift.name)});
    Helpers::SetContent(_picture.get(), gift.picture);
    toState<StateAccept>();
}

void GiftRow::tapName() {
    ModalProfileV2::CloseModalsOfType<ModalProfileV2>();
    ModalProfileV2::Make({.mode = ModalProfileV2::Mode::ExploreOther,
                          .who = TabulonAuthorityServer::Singleton().get<User>(_fbGiftData.senderId),
                          .isFacebook = true});
}

static TabulonMLPtr payoutOf(const ServerRequest& accepted) {
    TypeRowPtr reward = TypeSelect::Select("facebook_gifts", accepted["reward_id"]);
    return reward ? reward->getZML("payout") : TabulonML::Make(List());
}

void GiftRow::tapAccept(Action callback) {
    if (!state<StateAccept>()) {
        if (callback) callback();
        return;
    }
    _callback = std::move(callback);
    toState<StateAccepting>();
    _fbModal->onChickletAcceptStarted();
    // Who has left meanwhile sees one after the other.
    auto show = [](const ServerRequest& reply) { ModalItemsReceived::Make(payoutOf(reply), {.autoClaim = true}); };
    ServerBase::FacebookGiftsAccept(_fbGiftData.requestId, [row = Ref(this), request = _fbGiftData.requestId,
                                                            show = whenFreeToSee(show)](const ServerRequest& reply) {
        constexpr int acceptedBefore = -2, enoughForToday = -3;
        // The network would offer it for ever.
        if (reply.wasSuccessful() || reply.code() == acceptedBefore) GiftRequests::Remove(request);
        if (!reply.wasSuccessful()) {
            if (reply.code() != acceptedBefore && reply.code() != enoughForToday) explainRefusal(reply);
            return row ? row->end() : void();
        }
        row ? row->accepted(payoutOf(reply)) : show(reply);
        (*OnGiftAccepted)();
    });
}

void GiftRow::accepted(const TabulonMLPtr& payout) {
    _fbModal->addIdToGiftReturn(_fbGiftData.senderId);
    toState<StateAccepted>();
    _mlDisplay->show(payout);
    Sequence(this).wait(0.5).call([this] {
        _mlDisplay->aToB({.callback = whileAlive(this, [this] { end(); }), .duration = 0.6f, .disableOrigin = true});
    });
}

void GiftRow::end() {
    Action callback = std::exchange(_callback, {});
    Ref<ModalFacebookGifts> modal = _fbModal;
    Text request = _fbGiftData.requestId;
    object().destroy();
    if (modal) modal->onChickletAcceptFinished(request);
    if (callback) callback();
}

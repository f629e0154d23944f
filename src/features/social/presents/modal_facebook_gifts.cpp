#include "features/social/presents/modal_facebook_gifts.hpp"

#include <algorithm>

#include "base/text/format.hpp"
#include "common/format/durations.hpp"
#include "common/settings/config.hpp"
#include "common/settings/settings.hpp"
#include "data/types/read_as.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/social/network/app_requests.hpp"
#include "features/social/network/modal_facebook_friend_select.hpp"
#include "features/social/presents/chicklet_facebook_gifts.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/widgets/shared_progress_bar.hpp"
#include "net/commands/social/messages.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/accounts/authentications.hpp"

using Gifts = ModalFacebookGifts;

class Gifts::ParentState : public StateOf<Gifts> {};
class Gifts::StateLoading : public ParentState {
    void enter() override { _m->load(); }
};
class Gifts::StateReadyMaxGifts : public ParentState {
    void enter() override { _m->timerTick(); }
};
class Gifts::StateReadyNoGifts : public ParentState {};
class Gifts::StateReadyWithGifts : public ParentState {
    void enter() override { _m->showGifts(); }
};

const ClassInfo Gifts::info("ModalFacebookGifts", &MonoModalAnimated::info, makes<Gifts>(),
                            {field("_acceptAllbutton", &Gifts::_acceptAllbutton),
                             field("_askButton", &Gifts::_askButton), field("_barFill", &Gifts::_barFill),
                             field("_tray2", &Gifts::_tray2), field("_timerText", &Gifts::_timerText)},
                            {method("tapAsk", &Gifts::tapAsk), method("tapAcceptAll", &Gifts::tapAcceptAll)});

namespace {
bool connected() {
    return PublishingEngine::AuthenticationFacebook::Connected();
}

TabulonMLPtr giftLimit() {
    return TabulonML::Make(Helpers::settingJson("fb_gifts_req"));
}
}  // namespace

// Opening

void Gifts::Make(Step<Gifts> initialization, const Text& prefabKey) {
    if (!GiftsEnabled()) return ModalMessage::Make(StringLocalized("gifts_are_not_available"));
    if (connected()) return MonoModal::Make<Gifts>(std::move(initialization), prefabKey);
    ModalConfirm1::Make(StringLocalized("modal_facebook_gifts_fb_connection_required"), Action([] {
                            PublishingEngine::FacebookConnect("contextLoadAssetBundles", {}, "contextLoadUser");
                        }));
}

bool Gifts::GiftsEnabled() {
    return Helpers::settingInt("fb_gifts", 1) == 1;
}

void Gifts::HasPendingGift(std::function<void(bool)> callback) {
    if (!connected() || !giftLimit()->canAfford()) return callback(false);
    GiftRequests::Get(
        [callback](const auto& gifts) { callback(std::ranges::any_of(gifts, &GiftRequests::Gift::marked)); });
}

void Gifts::make() {
    MonoModalAnimated::make();
    _giftLimit = giftLimit();
    _giftLimit->activateEvents();
    _giftLimit->onProgress.add(this, [this](TabulonML&) { showLimit(); });
    restWhileAsked(*_askButton, "FacebookGiftsSync");  // or he would be asked whom twice
    _resetTimer = TickingTimer(this, 1, [this] { timerTick(); });
    toState<StateLoading>();
}

// Today's limit

void Gifts::showLimit() {
    double accepted = _giftLimit->progress(), most = _giftLimit->target();
    _barFill->tweenFillAmount(most > 0 ? static_cast<float>(accepted / most) : 1, 0.5);
    _barFill->setText(Format::grouped(accepted) + " / " + Format::grouped(most));
}

// At midnight there can be new ones.
void Gifts::timerTick() {
    constexpr int32_t aDay = 86400;
    int32_t before = std::exchange(_timeLeft, aDay - ServerTime::Now() % aDay);
    if (!state<StateReadyMaxGifts>()) return;
    if (before != 0 && _timeLeft > before) return void(toState<StateLoading>());
    _timerText->setText(Helpers::TimeToHuman(_timeLeft));
}

// Loading

void Gifts::load() {
    _acceptAllbutton->setActive(false);
    _tray2->clear();
    ServerBase::FacebookGiftsSync(whileAlive(this, [this](const ServerRequest& reply) {
        gotExcludes(reply);
        showLimit();
        if (!_giftLimit->canAfford()) return void(toState<StateReadyMaxGifts>());
        GiftRequests::Get(whileAlive(this, [this](const auto& gifts) { gotRequests(gifts); }));
    }));
}

void Gifts::gotExcludes(const ServerRequest& reply) {
    if (reply.wasSuccessful()) _excludes = ConvertType<std::vector<Text>>::read(reply["who"], nullptr);
}

void Gifts::gotRequests(const std::vector<GiftRequests::Gift>& gifts) {
    _recievedGifts = gifts;
    gifts.empty() ? void(toState<StateReadyNoGifts>()) : void(toState<StateReadyWithGifts>());
}

void Gifts::showGifts() {
    _acceptAllbutton->setActive(true);
    _tray2->fillWithLazy<ChickletFacebookGifts>(
        _recievedGifts, {},
        [this](ChickletFacebookGifts& row, const GiftRequests::Gift& gift) { row.init(gift, *this); });
}

// Accepting

void Gifts::tapAcceptAll() {
    for (Object* child : _tray2->object().children())
        if (auto* row = child->get<ChickletFacebookGifts>()) row->tapAcceptNC();
}

void Gifts::onChickletAcceptStarted() {
    if (_accepting++ == 0) _resumeInput = interactabilityPause(0);
}

void Gifts::onChickletAcceptFinished(const Text& requestId) {
    std::erase_if(_recievedGifts, [&](const auto& gift) { return gift.requestId == requestId; });
    if (--_accepting > 0) return;
    _resumeInput();
    bool enough = !_giftLimit->canAfford();
    if (enough) {
        StringLocalized later("fb_gifts_comeback_later"), message("fb_gifts_no_gifts");
        message.appendString("\n" + later.value().string());
        ModalMessage::Make(message);
    }
    if (enough || _recievedGifts.empty()) toState<StateLoading>();
}

void Gifts::addIdToGiftReturn(const Text& senderId) {
    if (std::ranges::count(_acceptedGiftsIds, senderId) + std::ranges::count(_excludes, senderId) == 0)
        _acceptedGiftsIds.push_back(senderId);
}

// Asking and thanking

void Gifts::tapAsk() {
    ServerBase::FacebookGiftsSync(whileAlive(this, [this](const ServerRequest& reply) {
        gotExcludes(reply);
        if (_friendSelectModal || closing()) return;
        ModalFacebookFriendSelect::Make(
            whileAlive(this, [this](const std::vector<Text>& who) { send(who); }),
            ModalFacebookFriendSelect::ListType::All, _excludes,
            whileAlive(this, [this](ModalFacebookFriendSelect& select) { _friendSelectModal = &select; }));
    }));
}

// It goes on when the dialog has closed.
void Gifts::send(const std::vector<Text>& who) {
    AppRequests requests{.message = StringLocalized("gift_request", {"Marigale"}).value(),
                         .data = GiftRequests::GiftRequestType};
    requests.alwaysCount = Config::DistributionPlatform() == DistributionPlatform::AppleAppStore &&
                           Helpers::settingInt("fb_ios_setting", 0) == 1;
    requests.onBatch = [modal = Ref(this)](const std::vector<Text>& batch) {
        ServerBase::FacebookGiftsSent(batch);
        if (modal) modal->_excludes.insert(modal->_excludes.end(), batch.begin(), batch.end());
    };
    requests.send(who, [](int32_t sent) {
        if (sent < 1) return;
        ModalMessage::Make(StringLocalized("gift_request_sent", {sent}));
        (*OnGiftsSent)();
    });
}

void Gifts::close() {
    if (closing()) return;
    MonoModalAnimated::close();
    std::erase_if(_acceptedGiftsIds, [this](const Text& id) { return std::ranges::count(_excludes, id) > 0; });
    if (!_acceptedGiftsIds.empty()) send(_acceptedGiftsIds);
}

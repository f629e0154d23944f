#include "common/content/content_slot.hpp"
#include "common/game/deferred.hpp"
#include "common/localization/string_localized.hpp"
#include "common/platform/navigation.hpp"
#include "engine/files/files.hpp"
#include "engine/scene/object.hpp"
#include "engine/services/scripted_outside.hpp"
#include "engine/text/label.hpp"
#include "features/social/peer/shared_toast.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/links/run_parameters.hpp"
#include "services/notifications/cards/messaging_content_card_controller.hpp"

// For a panel of the developer menu: what the messaging service sends, and the player's content cards.
namespace {
using CardKeeper = MessagingContentCardController;

class CardSample : public Component {
    REGISTERED_CLASS
public:
    // None hides it.
    void show(ContentCardPtr card) {
        _card = std::move(card);
        object().setActive(_card != nullptr);
        if (!_card) return;
        Helpers::SetContent(_picture.get(), _card->imageURL());
        _title->setTypedText(_card->title());
        _message->setTypedText(_card->message());
        _link->setTypedText(_card->linkText());
        _dismiss->setActive(_card->dismissable());
        if (!_card->viewed()) _card->LogImpression();
    }

private:
    void follow() {
        _card->LogClick();
        Text link = _card->cardURL();
        Helpers::MayOpenUrl(link) ? Helpers::OpenUrl(link) : RunParameters::DeepLinkActivated(link);
    }
    void dismiss() {
        _card->LogDismiss();
        show(nullptr);
    }

    ContentCardPtr _card;
    Ref<Image> _picture;
    Ref<Label> _title, _message, _link;
    Ref<Object> _dismiss;
};
const ClassInfo CardSample::info("CardSample", &Component::info, makes<CardSample>(),
                                 {field("_picture", &CardSample::_picture), field("_title", &CardSample::_title),
                                  field("_message", &CardSample::_message), field("_link", &CardSample::_link),
                                  field("_dismiss", &CardSample::_dismiss)},
                                 {method("follow", &CardSample::follow), method("dismiss", &CardSample::dismiss)});

class MessageSamples : public Component {
    REGISTERED_CLASS

    void onStarted() override {
        auto* cards = CardKeeper::Instance();
        if (!cards) return;
        cards->OnCardsUpdated.add(this, [this](const auto& active, auto&, auto&) { show(active); });
        show(cards->currentActiveCards());
    }

    void show(const CardKeeper::Cards& cards) {
        for (size_t place = 0; place < _places.size(); ++place)
            _places[place]->show(place < cards.size() && !cards[place]->dismissed() ? cards[place] : nullptr);
        _none->setActive(cards.empty());
    }

    void sendCards() {
        Value sent = Files::readJson(Files::resources(), "services/cards.json");
        if (auto* outside = ScriptedOutside::current()) outside->setFact("messaging", "cards", sent["mContentCards"]);
        if (auto* cards = CardKeeper::Instance()) cards->triggerContentCardRefresh();
    }

    template <auto Tool>
    void use() {
        if (auto* cards = CardKeeper::Instance()) (cards->*Tool)();
    }

    // Late ones come into a round, a tutorial, or wherever one is by then.
    void sendMessage(double seconds) {
        Map message{{"title", "The Wheel Is Free"},
                    {"text", "Otto is awake."},
                    {"button", "Look"},
                    {"extras", Map{{"viewProfile", "1"}}}};
        Game::DelayedCallback(
            [message] {
                if (auto* outside = ScriptedOutside::current()) outside->say("messaging", "message", message);
            },
            seconds);
    }
    void openPush(double seconds) {
        Map push{{"data", Map{{"bonusCode", "MARIGOLD"}}}};
        Game::DelayedCallback(
            [push] {
                if (auto* outside = ScriptedOutside::current()) outside->say("push", "opened", push);
            },
            seconds);
    }

    void showToast() {
        constexpr const char* neighbour = "900001";
        MonoModal::CloseAll();  // the menu, for which it would wait
        SharedToast::Make(neighbour, StringLocalized("says_hi", {"Mabel"}).value(), {}, [] {}, "ui/glyph-wave");
    }

    std::vector<Ref<CardSample>> _places;
    Ref<Object> _none;
};
const ClassInfo MessageSamples::info(
    "MessageSamples", &Component::info, makes<MessageSamples>(),
    {field("_places", &MessageSamples::_places), field("_none", &MessageSamples::_none)},
    {method("sendCards", &MessageSamples::sendCards),
     method("refreshFromCache", &MessageSamples::use<&CardKeeper::triggerCacheContentCardRefresh>),
     method("loadTestFile", &MessageSamples::use<&CardKeeper::triggerJSONFileLoad>),
     method("logCards", &MessageSamples::use<&CardKeeper::printContentCardContents>),
     method("logUpdate", &MessageSamples::use<&CardKeeper::printRawContentCardString>),
     method("sendMessage", &MessageSamples::sendMessage), method("openPush", &MessageSamples::openPush),
     method("showToast", &MessageSamples::showToast)});
}  // namespace

#include "features/social/presents/gift_counts.hpp"

#include <optional>

#include "common/localization/string_localized.hpp"
#include "common/settings/settings.hpp"
#include "engine/scene/object.hpp"
#include "engine/text/label.hpp"
#include "features/social/network/facebook_friends_list.hpp"
#include "features/social/presents/chicklet_facebook_gifts.hpp"
#include "features/social/presents/modal_facebook_gifts.hpp"
#include "net/commands/social/messages.hpp"
#include "net/pipeline/server_request.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/accounts/authentications.hpp"
#include "services/alerts/alert_manager.hpp"
#include "services/alerts/red_dot.hpp"

namespace GiftCounts {
namespace {
using Facebook = PublishingEngine::AuthenticationFacebook;

struct Numbers {
    std::optional<int32_t> friends;  // asked for once
    int32_t excludes = 0, received = 0;
    int asked = 0;  // only the last answer counts
    int32_t askedAt = 0;
    ScopedConnection connected, sent, accepted;
};
PerWorld<Numbers> numbers;

void countGifts(int question) {
    GiftRequests::Get([question](const auto& gifts) {
        if (question != numbers->asked) return;
        bool mayAccept = TabulonML::Make(Helpers::settingJson("fb_gifts_req"))->canAfford();
        numbers->received = mayAccept ? static_cast<int32_t>(gifts.size()) : 0;
        (*OnChange)();
    });
}

void countExcludes(int question) {
    ServerBase::FacebookGiftsExclude([question](const ServerRequest& reply) {
        if (question != numbers->asked) return;
        const List* who = reply["who"].ifList();
        numbers->excludes = who ? static_cast<int32_t>(who->size()) : 0;
        countGifts(question);
    });
}

void calculate() {
    if (!Facebook::Connected()) return;
    int question = ++numbers->asked;
    numbers->askedAt = ServerTime::Now();
    if (numbers->friends) return countExcludes(question);
    FacebookFriendsList::Get(FacebookFriendsList::ListType::Installed, [question](const auto& list) {
        numbers->friends = static_cast<int32_t>(list.size());
        if (question == numbers->asked) countExcludes(question);
    });
}

// Friends send something at any hour, and at midnight he may write to all of them again.
void calculateWhenOld() {
    constexpr int32_t fresh = 60, day = 86'400;
    int32_t last = numbers->askedAt;
    if (last > 0 && (ServerTime::Now() - last > fresh || ServerTime::getDay() != last / day)) calculate();
}
}  // namespace

int32_t Ready() {
    return Facebook::Connected() ? numbers->friends.value_or(0) - numbers->excludes : 0;
}
int32_t Received() {
    return Facebook::Connected() ? numbers->received : 0;
}

void Follow() {
    if (!ModalFacebookGifts::GiftsEnabled()) return;
    numbers->friends.reset();  // another player has others
    numbers->connected = Facebook::OnNewConnection->add([] {
        numbers->friends.reset();
        calculate();
    });
    numbers->sent = ModalFacebookGifts::OnGiftsSent->add(calculate);
    numbers->accepted = ChickletFacebookGifts::OnGiftAccepted->add(calculate);
    calculate();
}

namespace {
// The friends who can be sent something; the second of these two also counts what waits to be accepted.
class AlertFacebookGiftsReady : public Alert {
public:
    AlertFacebookGiftsReady() {
        recountOn(*OnChange);
        updateCount();
    }

private:
    int32_t tabulateCount() override { return Ready(); }
};
class AlertFacebookGifts : public Alert {
public:
    AlertFacebookGifts() {
        recountOn(*OnChange);
        Follow();
    }
    void refreshAlert() override { calculateWhenOld(); }

private:
    int32_t tabulateCount() override { return Ready() + Received(); }
};
const AlertKind giftKinds[] = {
    {Constants::Alerts::AlertFacebookGifts,
     [](const List&) -> AlertPtr { return std::make_shared<AlertFacebookGifts>(); }},
    {Constants::Alerts::AlertFacebookGiftsReady,
     [](const List&) -> AlertPtr { return std::make_shared<AlertFacebookGiftsReady>(); }},
};

// The same number on the way to the presents; nothing while there is nobody.
class FacebookGiftCounter : public Component {
    REGISTERED_CLASS
    void onCreated() override {
        OnChange->add(this, [this] { showNumber(); });
        showNumber();
    }
    void showNumber() {
        _counter->setActive(Ready() > 0);
        _counterText->setText(RedDot::number(Ready()));
    }

    // Authored.
    Ref<Object> _counter;
    Ref<Label> _counterText;
};
const ClassInfo FacebookGiftCounter::info("FacebookGiftCounter", &Component::info, makes<FacebookGiftCounter>(),
                                          {field("_counter", &FacebookGiftCounter::_counter),
                                           field("_counterText", &FacebookGiftCounter::_counterText)});
}  // namespace
}  // namespace GiftCounts

#include "services/links/bonus_codes.hpp"

#include "common/analytics/analytics_manager.hpp"
#include "common/game/deferred.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/standard_dialogs/modal_user_input.hpp"
#include "net/commands/shop/purchases.hpp"
#include "net/diagnostics/error_reporting.hpp"
#include "net/pipeline/keep_reply.hpp"
#include "services/links/kept_links.hpp"

namespace {
// A completion that must not be lost: it comes when the last copy has gone, so also when a dialog never opened, or went
// with its screen.
using Completion = std::shared_ptr<void>;
Completion atTheEnd(Action call) {
    return Completion(nullptr, [call = std::move(call)](void*) { guard("bonus code", call); });
}

void holdUntilClosed(MonoModal& modal, Completion seen) {
    modal.onClose.add([seen]() mutable { seen.reset(); });
}

void show(const StringLocalized& message, const Completion& seen) {
    ModalMessage::Make(message, [seen](ModalMessage& modal) { holdUntilClosed(modal, seen); });
}

void redeemed(const ServerRequest& reply, const Text& code, const Completion& seen) {
    TabulonMLPtr payout = TabulonML::Make(reply["payout"]);
    Map event{{"code", code}};
    DictionaryExtensions::AnalyticsDeltas(event, *payout);
    AnalyticsManager::LogEvent("bonusCodeRedeemed", event);

    if (auto* modal = ModalItemsReceived::Make(payout); modal && !modal->closing()) holdUntilClosed(*modal, seen);
}

struct RefusedCode {
    int32_t code;
    const char* report;
    const char* message;
    int32_t shows;  // the setting that says whether players are told
};
constexpr RefusedCode refusals[] = {
    {-3, "[Bonus Code]: Expired With: ", "bonus_code_expired", Constants::Settings::ShowExpiredBonusCodeMessage},
    {-4, "[Bonus Code]: Already At Max Uses With: ", "bonus_code_expired",
     Constants::Settings::ShowwMaxUseBonusCodeMessage},
    {-5, "[Bonus Code]: Already Claimed with: ", "already_claimed_code",
     Constants::Settings::ShowAlreadyClaimedBonusCodeMessage},
};

void refused(const ServerRequest& reply, const Text& code, const Completion& seen) {
    for (const RefusedCode& refusal : refusals) {
        if (refusal.code != reply.code()) continue;
        ErrorReporting::ErrorOccured(refusal.report + code.string() + ".");
        if (Helpers::settingInt(refusal.shows) > 0) show(StringLocalized(refusal.message), seen);
        return;
    }
    show(StringLocalized("invalid_bonus_code"), seen);
}

const DialogSample codeSample("a bonus code", [] {
    ModalUserInput::Make(
        "MARIGOLD", StringLocalized("Bonus Code"),
        [](const Text& code) { Game::WaitOneFrame([code] { Helpers::ApplyBonusCode(code); }); },  // it closes first
        [](ModalUserInput& input) { input.setCharacterCountBounds(24, 1); });
});
}  // namespace

void Helpers::ApplyBonusCode(const Text& code, ServerRequest::Callback callback) {
    bool isOnItsWay = ServerRequest::IsAsked("BonusCode", {{"code", code}});  // he has followed its link twice
    auto answered = [=](const ServerRequest& reply) {
        auto kept = keepReply(reply);
        Completion seen = atTheEnd([=] {
            if (callback) callback(*kept);
        });
        reply.wasSuccessful() ? redeemed(reply, code, seen) : refused(reply, code, seen);
    };
    if (!isOnItsWay) ServerBase::BonusCode(code, answered, ServerRequest::Callback());
    KeptLinks::settled("bonusCode", code);  // the command lasts by itself, and asked anew he has used it already
    if (isOnItsWay && callback) callback(*ServerRequest::unsent("BonusCode"));
}

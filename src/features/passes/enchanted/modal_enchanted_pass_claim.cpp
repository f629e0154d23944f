/*
 * Shows what the running pass pays, claims it from the server and hands it over in a second
 * dialog. make() closes at once when there is nothing to claim; otherwise setUp() fills the
 * dialog, and does so again with each update of the pass rows. tapClaim() sends the request and
 * afterClaim() takes the reply. In between, _resumeInput holds the action that gives input back.
 */
#include "features/passes/enchanted/modal_enchanted_pass_claim.hpp"

#include "base/value/convert.hpp"
#include "common/analytics/analytics_manager.hpp"
#include "common/rules/payouts.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/payout/left_behind.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/passes/enchanted/lantern_offers.hpp"
#include "features/passes/enchanted/lantern_pass.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "net/pipeline/server_time.hpp"
#include "sync/rewards/login_reward_groups.hpp"

using LanternClaim = ModalEnchantedPassClaim;

const ClassInfo LanternClaim::info("ModalEnchantedPassClaim", &MonoModalAnimated::info, makes<LanternClaim>(),
                                   {field("loginRewardMLDisplay", &LanternClaim::loginRewardMLDisplay),
                                    field("renewButtonObject", &LanternClaim::renewButtonObject),
                                    field("daysRemainingValue", &LanternClaim::daysRemainingValue),
                                    field("currentDayText", &LanternClaim::currentDayText),
                                    field("rewardsEndingSoonColour", &LanternClaim::rewardsEndingSoonColour),
                                    field("claimButton", &LanternClaim::claimButton)},
                                   {method("tapClaim", &LanternClaim::tapClaim),
                                    method("tapRenew", &LanternClaim::tapRenew)});

namespace {
const DialogSample onlyWithAPass("modal_enchanted_pass_claim", nullptr);
}  // namespace

void LanternClaim::Make(Step<LanternClaim> initialization, const Text& prefabKey) {
    MonoModal::Make<LanternClaim>(std::move(initialization), prefabKey);
}

void LanternClaim::make() {
    MonoModalAnimated::make();
    std::optional<LanternPass::Running> pass = LanternPass::running();
    // Who has made his pass longer may have today's gift already.
    if (!pass || !LoginRewardGroups::Claimable(*pass->row)) return closeNoAnimation();
    // Taken before setUp() can change it, so that the label gets its own colour back when an
    // update shows that the pass no longer ends soon.
    _usualColour = daysRemainingValue->colour();
    (*Game::Me())["login_reward_groups_2"]->onUpdate.add(this, [this](TabulonRow*) { setUp(); });
    setUp();
}

void LanternClaim::setUp() {
    std::optional<LanternPass::Running> pass = LanternPass::running();
    if (!pass || !LoginRewardGroups::Claimable(*pass->row)) return;  // what he has just collected leaves as it was
    bool endsSoon = Helpers::IsEnchantedPassReadyToRenew();
    TabulonMLPtr gifts = pass->tier->dailyReward();
    // Days not yet collected are shown together: three of them triple the daily gift. The factor
    // is at least 1, as 0 would leave nothing to show.
    gifts->multiplyBy(static_cast<float>(std::max(LoginRewardGroups::UnclaimedDays(*pass->row), 1)));
    loginRewardMLDisplay->show(gifts);
    renewButtonObject->setActive(endsSoon);
    daysRemainingValue->setColour(endsSoon ? rewardsEndingSoonColour : _usualColour);
    daysRemainingValue->setText(StringLocalized("lantern_days_left", {pass->daysRemaining()}).value());
    currentDayText->setText(pass->currentDay());
}

void LanternClaim::tapClaim() {
    // Looked up anew, since the pass may have ended while the dialog stood open.
    std::optional<LanternPass::Running> pass = LanternPass::running();
    if (!pass) return claimAfterTheEnd();
    // The days are counted before the request goes out, so that the analytics report them as they
    // stood at the tap, however long the reply takes.
    auto replied = [this, days = pass->daysRemaining()](const ServerRequest& reply) { afterClaim(reply, days); };
    if (LoginRewardGroups::LoginRewardGroupClaim(Convert::needInteger32(pass->row->rowKey()),
                                                 whileAlive(this, std::move(replied)), {}) != LoginRewardGroups::Sent)
        return close();
    // Only a request that was sent gets this far. One that was not brings no reply to lift the
    // veil, which is why the dialog closes above instead.
    claimButton->setInteractable(false);
    _resumeInput = WaitingVeil::cover(&object());
}

// What he was shown is paid for, and waits for him elsewhere.
void LanternClaim::claimAfterTheEnd() {
    // The button stays off from here on, as the dialog closes once the fetch calls back.
    claimButton->setInteractable(false);
    _resumeInput = interactabilityPause(0);
    LeftBehind::fetch(*this, [this] {
        _resumeInput();
        close();
    });
}

void LanternClaim::afterClaim(const ServerRequest& reply, int32_t daysRemaining) {
    LoginRewardGroups::OnLoginRewardGroupClaimed(reply);
    // Input is given back before the reply is judged: claimAfterTheEnd() puts a new pause into
    // _resumeInput, and the action held there now would be lost.
    _resumeInput();
    claimButton->setInteractable(true);  // it leaves in its colours
    if (!reply.wasSuccessful()) {
        // A refusal is judged by the rows as they are now. A pass that has ended takes the same
        // way as in tapClaim(), one with nothing left to claim closes the dialog, and one that can
        // still be claimed gets an explanation while the dialog stays open for another try.
        std::optional<LanternPass::Running> pass = LanternPass::running();
        if (!pass) return claimAfterTheEnd();
        if (!LoginRewardGroups::Claimable(*pass->row)) return close();  // his other device has brought it
        return explainRefusal(reply);
    }
    AnalyticsManager::LogEvent("enchanted_pass_claim");
    AnalyticsManager::LogAttribute("enchanted_pass_last_claim_time", std::to_string(ServerTime::Now()));
    AnalyticsManager::LogAttribute("enchanted_pass_remaining_days", daysRemaining);
    AnalyticsManager::LogAttribute("enchanted_pass_is_pass_active", daysRemaining > 2);
    // This dialog closes only after the one that shows the gift, and not at all if it has gone by
    // then.
    afterClosing(ModalItemsReceived::Make(Helpers::ServerRequestPayout(reply),
                                          {.req = &reply, .autoClaim = true, .closesNext = this}),
                 whileAlive(this, [this] { close(); }));
}

// The lobby goes on as this dialog closes, which must not be before the gift has been handed over.
void LanternClaim::processInput() {
    if (!interactabilityPaused()) close();
}

void LanternClaim::tapRenew() {
    ModalEnchantedPassComparison::Make();
}

#include "common/rules/payouts.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "framework/links/run_parameters.hpp"
#include "tests/journeys/support/journey.hpp"

namespace {
struct LateLink {
    const char *link, *command;
};
class LateLinkJourney : public Journey, public testing::WithParamInterface<LateLink> {};
}  // namespace

TEST_P(LateLinkJourney, WaitsForWhoWritesInTheChat) {
    begin("settled");
    server.delayNextReply(GetParam().command, 8);
    RunParameters::DeepLinkActivated(std::string("marigale://") + GetParam().link);
    EXPECT_TRUE(waitFor([&] { return !server.commands(GetParam().command).empty(); }));
    tap("knobs/chat");
    run(12);
    EXPECT_TRUE(SharedChatClient::Singleton()->isVisible()) << "his chat is still there";
    EXPECT_FALSE(dialog()) << "nothing has come over it";
    if (SharedChatClient::Singleton()->isVisible()) tap("chatPanel/panel/close");
    EXPECT_TRUE(waitFor([&] { return dialog(); })) << "he hears of it afterwards";
}
INSTANTIATE_TEST_SUITE_P(Late, LateLinkJourney,
                         testing::Values(LateLink{"bonusCode/MARIGOLD", "BonusCode"},
                                         LateLink{"customizationReward/7777", "CustomizationUnlock"},
                                         LateLink{"ref/900005", "ReferralsAttribution"}));

using LatePayoutJourney = Journey;

// He has claimed something, and the line is slow.
TEST_F(LatePayoutJourney, WaitsForWhoWritesInTheChat) {
    begin("settled");
    tap("knobs/chat");
    run(1);
    bool taken = false;
    TabulonMLPtr payout = Helpers::CreatePayoutZML("currencies", 27, "+=", 300);
    ModalItemsReceived::Make(payout, {.autoClaim = true})->onClose.add([&] { taken = true; });
    run(8);
    EXPECT_TRUE(SharedChatClient::Singleton()->isVisible());
    EXPECT_FALSE(dialog() || taken);
    tap("chatPanel/panel/close");
    ASSERT_TRUE(waitFor([&] { return dialog<ModalItemsReceived>(); }));
    look("afterwards");
    EXPECT_TRUE(waitFor([&] { return taken; }));
}

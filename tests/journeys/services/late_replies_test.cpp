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

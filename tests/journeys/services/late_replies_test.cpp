#include "features/collections/payout/modal_items_received.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "features/social/letters/modal_message_compose.hpp"
#include "features/social/letters/modal_messages.hpp"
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

namespace {
class LatePresentJourney : public Journey {
protected:
    // He opens a letter, does not wait for what it holds, and goes on.
    void ask(double seconds) {
        tap("knobs/letters");
        waitFor([&] { return dialog<ModalMessages>(); });
        run(1.2);
        server.delayNextReply("MessagesOpenAttachment", seconds);
        tapText("button_open");
        back();
        waitFor([&] { return !dialog(); });
    }
    bool isShown() { return dialog<ModalItemsReceived>() != nullptr; }
    void take() {
        EXPECT_TRUE(waitFor([&] { return isShown(); })) << "he hears of it when he is free";
        run(2);
        look("present");
        back();
        EXPECT_TRUE(waitFor([&] { return !dialog(); }));
        look("counters");
    }
};
}  // namespace

TEST_F(LatePresentJourney, ComesNeitherOverTheChatNorOverALetter) {
    begin("settled");
    pass(day);
    run(2);
    restart(day);
    ask(8);
    tap("knobs/chat");
    run(12);
    EXPECT_TRUE(SharedChatClient::Singleton()->isVisible());
    EXPECT_FALSE(isShown());
    tap("chatPanel/panel/close");
    take();

    ask(8);
    ModalMessageCompose::Make("900001", "Thank you!");
    run(12);
    EXPECT_TRUE(dialog<ModalMessageCompose>());
    EXPECT_FALSE(isShown());
    back();
    take();
}

/*
 * Plays updates of the messaging service to a card controller and checks which card objects it
 * keeps and what it tells its listeners. say() delivers one update and runs the frames it needs,
 * and the listener writes the active, removed and added ids into one line. The second test works
 * on a single card without a controller and checks what the service hears of it.
 */
#include "boot/sequence/boot_strap.hpp"
#include "engine/services/scripted_outside.hpp"
#include "services/notifications/cards/messaging_content_card_controller.hpp"
#include "tests/net/server_test.hpp"

namespace {
class ContentCardsTest : public ServerTest {
protected:
    ContentCardsTest() {
        setting("content_card_blacklist", R"(["secret"])");
        cards = &Object::make("cards").add<MessagingContentCardController>();
        // Lets the controller start before the listener is added and the first update comes.
        frames();
        cards->OnCardsUpdated.add([this](auto& active, auto& removed, auto& added) {
            tell("active:" + ids(active) + " removed:" + ids(removed) + " added:" + ids(added));
        });
    }
    // The ids are joined without a gap, so ab means the cards a and b, in the order of the list.
    static std::string ids(const MessagingContentCardController::Cards& cards) {
        std::string all;
        for (auto& card : cards) all += card->id().string();
        return all;
    }
    void say(const char* update) {
        outside.say("messaging", "cards", read(update));
        frames();
    }

    ScriptedOutside& outside = *ScriptedOutside::current();
    MessagingContentCardController* cards;
};
}  // namespace

TEST_F(ContentCardsTest, ACardStaysTheSameObjectThroughAllUpdates) {
    say(R"({"mContentCards": [{"id": "early"}]})");
    EXPECT_EQ(take(), "") << "the start-up has not ended";
    (*BootStrap::OnComplete)();
    // The end of the start-up makes the controller ask for the cards, once. Updates count from
    // here on.
    frames();
    EXPECT_EQ(outside.calls("messaging", "refreshCards").size(), 1u);

    // Two entries are left out: secret is on the blacklist and 7 is no card at all.
    say(R"({"mContentCards": [{"id": "a", "tt": "One", "e": {"k": "v"}}, {"id": "secret"}, {"id": "b"}, 7]})");
    EXPECT_EQ(take(), "active:ab removed: added:ab ");
    ContentCardPtr first = cards->currentActiveCards()[0];
    say(R"({"mContentCards": [{"id": "b"}]})");
    EXPECT_EQ(take(), "active:b removed:a added: ");
    // Card a returns after its removal. It is not reported as added, because the object from
    // before is used again, and the active cards follow the order of this update.
    say(R"({"mContentCards": [{"id": "b"}, {"id": "a", "tt": "Two", "ca": 1799900000000, "db": true}]})");
    EXPECT_EQ(take(), "active:ba removed: added: ");
    EXPECT_EQ(cards->currentActiveCards()[1], first);
    EXPECT_EQ(first->ToString(), "[ZolvaneContentCard] ID: a, Created: 1799900000000, Title Two, Message ");
    EXPECT_EQ((*first->extraData())["k"], Value("v")) << "it was not mentioned";

    // An update without a list of cards is ignored: no event, and both cards stay.
    for (const char* nonsense : {"[]", "{}", R"({"mContentCards": 3})", "null"}) say(nonsense);
    EXPECT_EQ(take(), "");
    EXPECT_EQ(cards->currentActiveCards().size(), 2u);

    // A second controller does not take the place of the first.
    Object::make("another").add<MessagingContentCardController>();
    frames();
    EXPECT_EQ(MessagingContentCardController::Instance(), cards);
}

TEST_F(ContentCardsTest, TheServiceHearsWhatThePlayerDoes) {
    ZolvaneContentCard card;
    card.LogImpression();
    card.LogClick();
    EXPECT_THAT(outside.calls("messaging", "logCard"), testing::IsEmpty()) << "nothing has arrived yet";

    card.Deserialize(Map{{"id", "a"}, {"db", false}});
    int updates = 0;
    card.onContentCardUpdated.add([&](ZolvaneContentCard&) { ++updates; });
    // Has no effect while db is false; the same call works further down, once db is 1.
    card.LogDismiss();
    EXPECT_FALSE(card.dismissed());
    card.LogImpression();
    card.LogClick();
    card.Deserialize(Map{{"id", "a"}, {"db", 1}});
    card.LogDismiss();
    EXPECT_TRUE(card.dismissed());
    // Five calls were made since the listener was added, the refused dismissal among them, and
    // four updates are counted.
    EXPECT_EQ(updates, 4);

    std::string heard;
    for (const Map& call : outside.calls("messaging", "logCard"))
        heard += std::string(call["what"].text()) + Json::write(call["card"]);
    // The card goes out as it last came in, with its marks added. The second Deserialize replaced
    // everything, so v is gone and db is the 1 that arrived.
    EXPECT_EQ(heard, R"(seen{"id":"a","db":false,"v":true}clicked{"id":"a","db":false,"v":true})"
                     R"(dismissed{"id":"a","db":1,"d":true})");
}

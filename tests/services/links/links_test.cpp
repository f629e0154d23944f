/*
 * Sends deep links through AppEvents to a DeepLinkBingo and checks the server commands, the
 * dialogs and the moment the parameters are cleared. open() reports a link and gives it time to
 * act; message() reads the dialog that came of it and closes it. Each clearing is told as "clear",
 * which is how the tests see that a link is done with. The first test needs none of this and only
 * checks the parser.
 */
#include "engine/run/app_events.hpp"
#include "engine/services/scripted_outside.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/links/run_parameters.hpp"
#include "services/links/deep_link_bingo.hpp"
#include "tests/framework/content_test.hpp"

using testing::HasSubstr;

namespace {
class LinksTest : public ContentTest {
protected:
    LinksTest() : ContentTest({{"modal_message", "modal/modalMessage"}, {"modal_secret", "modal/modalConfirm"}}) {
        // The list of allowed dialogs holds gone, which is not among the dialogs loaded above, and
        // leaves out modal_secret, which is. OnlyNamedDialogsOpen needs one of each.
        settings(R"({"680": {"value": 1}, "681": {"value": 0}, "682": {"value": 1},
                     "a": {"name": "deep_link_prefab_whitelist", "value": "[\"modal_message\",\"gone\"]"}})");
        Game::Me()->defaultRow()->set("verbose", 1);
        // The reply is read when the post arrives, so a test can change it between two links.
        answer = [this](const Map& post) { return post["c"] == Value("BonusCode") ? reply : R"({"code":1})"; };
        Game::setCurrentContext("contextLobby");
        links = &Object::make("Links").add<DeepLinkBingo>();
        links->onRunParamsClear.add([this] { tell("clear"); });
        robot.run(0.1);
        // Drops what was posted while the links object started.
        posts.clear();
    }
    void open(const char* link) {
        AppEvents::current().onLink(link);
        robot.run(0.9);
    }
    // What the player reads; then he goes on.
    std::string message() {
        auto* shown = ContentTest::open<MonoModal>();
        std::string result = shown ? text("panel/message") : "none";
        if (shown) shown->close();
        // Runs also when there was no dialog, so that whatever follows the answer has had its time
        // in both cases.
        robot.run(0.8);
        return result;
    }

    std::string reply = R"({"code":-3})";
    DeepLinkBingo* links;
};
}  // namespace

TEST_F(LinksTest, ALinkIsReadInBothForms) {
    // A name and value in the path win over a query: viewProfile/2?x=1 gives only viewProfile.
    // With fewer path parts the query is read, and pairs with an empty value, a bare name or a
    // name that begins with a dot drop out. Further path parts and what follows # are ignored, and
    // an https link loses its host first.
    const std::pair<const char*, const char*> cases[] = {
        {"a://path?source=mail&viewProfile=3", R"({"source":"mail","viewProfile":"3"})"},
        {"x?a=&b=2&a.b=1&1x=2&.c=3&d", R"({"b":"2","a.b":"1","1x":"2"})"},
        {"a://modalOpen/some_key", R"({"modalOpen":"some_key"})"},
        {"a://viewProfile/3/extra", R"({"viewProfile":"3"})"},
        {"example.marigale.bingo://viewProfile/2?x=1", R"({"viewProfile":"2"})"},
        {"https://play.marigale.example/source/mail", R"({"source":"mail"})"},
        {"https://marigale.example/?bonusCode=TEA#top", R"({"bonusCode":"TEA"})"},
        {"a://bonusCode/TEA#top", R"({"bonusCode":"TEA"})"},
        {"nonsense", "{}"},
        {"", "{}"},
        {"a://", "{}"},
        {"a:////", R"({"":""})"},
        {"?=&=?&?", "{}"},
    };
    for (auto& [link, expected] : cases) EXPECT_EQ(Json::write(RunParameters::parseDeepLink(link)), expected) << link;
}

TEST_F(LinksTest, ACodeIsRedeemedOnceAndTheCallerHearsWhenThePlayerHasSeenIt) {
    reply = R"({"code":1,"payout":[{"type":"cell","rowSet":"currencies","rowKey":"27","column":"amount","target":1}]})";
    open("a://bonusCode/TEA");
    // The same link while the first answer is still on screen: it sends no second command, but it
    // gets its own "clear" in the end.
    open("a://bonusCode/TEA");
    EXPECT_EQ(commands(), "BonusCode");
    EXPECT_EQ(take(), "") << "he has not read the answer yet";
    EXPECT_EQ(text("banner/title"), "For You");
    message();
    EXPECT_EQ(take(), "clear clear ") << "one for each link";
    EXPECT_EQ(RunParameters::LaunchParam("bonusCode"), "");

    // After a pause the same link counts as new, so the code is sent once more.
    AppEvents::current().onPause(true);
    open("a://bonusCode/TEA");
    EXPECT_EQ(commands(), "BonusCode") << "he came back by the link";
}

TEST_F(LinksTest, EachRefusalHasItsAnswer) {
    // Code -4 is the silent one: no dialog appears, yet the link is cleared like the others. Codes
    // -1 and 0 share one text.
    const std::pair<const char*, const char*> cases[] = {
        {R"({"code":-3})", "This code is used up"},  {R"({"code":-4})", "none"},
        {R"({"code":-5})", "You have already used"}, {R"({"code":-1})", "No shelf has this code"},
        {R"({"code":0})", "No shelf has this code"},
    };
    for (auto& [answered, expected] : cases) {
        reply = answered;
        open("a://bonusCode/OLD");
        EXPECT_THAT(message(), HasSubstr(expected)) << answered;
        EXPECT_EQ(take(), "clear ") << answered;
        robot.run(1);
    }
}

TEST_F(LinksTest, AMessageThatGoesWithItsScreenStillEndsTheCode) {
    open("a://bonusCode/OLD");
    EXPECT_EQ(take(), "");
    // The new scene takes the dialog away without anybody closing it. The link must still be
    // cleared then.
    Scene::current().load("Game");
    robot.run(0.2);
    EXPECT_EQ(take(), "clear ");
    // The manager outlives the change of scene and stays the one instance.
    EXPECT_EQ(DeepLinkManager::Instance(), links);
}

TEST_F(LinksTest, OnlyNamedDialogsOpen) {
    // Both are refused, each for its own reason: the first is not on the list, the second is on it
    // but cannot be found.
    open("a://modalOpen/modal_secret");
    open("a://modalOpen/gone");
    EXPECT_TRUE(MonoModal::OpenModals().empty());
    EXPECT_THAT(logged, testing::AllOf(HasSubstr("not been whitelisted: modal_secret"), HasSubstr("valid: gone")));
    robot.run(1);
    open("a://modalOpen/modal_message");
    EXPECT_NE(ContentTest::open<ModalMessage>(), nullptr);
    open("a://modalOpen/modal_message");
    EXPECT_EQ(MonoModal::OpenModals().size(), 1u) << "it is open already";
}

TEST_F(LinksTest, TheFirstCommandOfALinkCounts) {
    // viewProfile stands first in the link and still bonusCode is acted on, so the order within
    // the link does not decide.
    open("a://x?viewProfile=3&bonusCode=OLD");
    EXPECT_EQ(commands(), "BonusCode ErrorLog");
    message();
    EXPECT_EQ(RunParameters::LaunchParam("viewProfile"), "3") << "it waits for its turn";
    EXPECT_EQ(take(), "clear ");
    auto forgotten = ScriptedOutside::current()->calls("device", "forgetParameter");
    ASSERT_EQ(forgotten.size(), 1u) << "a reload of the page brings the other one alone";
    EXPECT_EQ(forgotten[0]["name"], Value("bonusCode"));
    // These lead to no command here, but each must still end with "clear".
    for (const char* link : {"a://messagingPushPrompt/please", "a://customizationReward/1", "a://nothing/1"})
        open(link);
    EXPECT_EQ(commands(), "");
    EXPECT_EQ(take(), "clear clear clear ");
}

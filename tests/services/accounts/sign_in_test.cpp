/*
 * Checks which account credentials a sign-in sends for each store, and what is remembered between
 * sign-ins. The tests script the outside services, call the fixture's signIn() and compare the
 * returned line of platforms, while sent keeps the credentials themselves for a closer look.
 * Doorkeeper plays the server: it records the credentials and replies at once. Settings, scripts
 * and service calls carry over from one sign-in to the next within a test, so the order of the
 * steps matters and the call counts are totals.
 */
#include "base/codec/bytes.hpp"
#include "engine/files/settings.hpp"
#include "engine/platform/profile.hpp"
#include "engine/services/scripted_outside.hpp"
#include "services/accounts/authentications.hpp"
#include "services/ads/mediation_wrapper.hpp"
#include "tests/net/server_test.hpp"

namespace {
using Shop = PlatformProfile::Shop;
using enum AuthenticationPlatform;

// Writes down the credentials, and knows one player.
struct Doorkeeper : TabulonAuthority {
    User* me() override { return nullptr; }
    void authenticate(const Map& credentials, Authenticated callback) override {
        heard.push_back(credentials);
        callback(reply);
    }
    std::vector<Map> heard;
    Map reply{{"userId", "42"}, {"auth", "a"}};
};

class SignInTest : public ServerTest {
protected:
    void script(const char* json) { outside.play(*read(json).ifMap()); }
    // The platforms in the order in which they were sent; those that are logged in with their id.
    std::string signIn(Shop shop, std::optional<PublishingEngine::Platforms> promptFor = {}, double wait = 1) {
        PlatformProfile::current().shop = shop;
        PublishingEngine::signIn(door, [this](const PublishingSession&) { tell("in"); }, promptFor);
        seconds(wait);
        // One sign-in must reach the door exactly once. Any other number is returned as text, such
        // as "0 sign-ins", so the caller's comparison fails and shows it.
        if (door.heard.size() != 1) return std::to_string(door.heard.size()) + " sign-ins";
        sent = std::exchange(door.heard, {})[0];
        std::string text;
        for (auto& [platform, entry] : sent) {
            text += platform.string();
            // An id is shown for a platform that is logged in, except the device's, which the
            // tests check by its shape instead.
            if (entry["isLoggedIn"] == Value(1) && platform != "DeviceID") (text += '=') += entry["userId"].text();
            text += ' ';
        }
        return text;
    }
    size_t asked(const char* service, const char* operation) { return outside.calls(service, operation).size(); }

    ScriptedOutside& outside = *ScriptedOutside::current();
    Doorkeeper door;
    Map sent;
};
}  // namespace

TEST_F(SignInTest, EachStoreSendsItsOwnAccountsInTheirOrder) {
    EXPECT_EQ(signIn(Shop::Google), "Facebook GooglePlayGameServices Tamberlane DeviceID ");
    EXPECT_EQ(Json::write(sent["Facebook"]), R"({"isLoggedIn":0})");
    Value device = sent["DeviceID"];
    EXPECT_THAT(std::string(device["userId"].text()), testing::MatchesRegex("[0-9a-f]{32}"));
    EXPECT_EQ(device["authKey"], device["userId"]);
    EXPECT_NE(device["userId"].text(), PlatformProfile::deviceId());

    EXPECT_EQ(signIn(Shop::Apple), "Facebook Apple GameCenter Tamberlane DeviceID ");
    EXPECT_EQ(signIn(Shop::Amazon), "Facebook DeviceID ");
    EXPECT_EQ(signIn(Shop::None), "Facebook Apple DeviceID ");
    EXPECT_EQ(sent["DeviceID"], device);
    EXPECT_EQ(asked("social", "logIn") + asked("signIn", "signIn"), 0u) << "nobody was prompted";
    // Apple is not among this store's platforms, so prompting for it puts it in front; where the
    // store already has it, as Shop::None does, it keeps its place.
    EXPECT_EQ(signIn(Shop::Amazon, {{Apple}}), "Apple Facebook DeviceID ");
    EXPECT_EQ(asked("social", "start"), 1u);
    EXPECT_EQ(take(), "in in in in in ");

    door.reply.set("maintenance", 1);
    signIn(Shop::None);
    EXPECT_EQ(take(), "");
}

TEST_F(SignInTest, ABrowserMakesUpAnIdAndKeepsIt) {
    signIn(Shop::None);
    Value desktop = sent["DeviceID"];
    // The browser must not go on with the desktop id. Its own is kept in the settings, and the
    // third sign-in has to send it again.
    PlatformProfile::current().system = PlatformProfile::System::Web;
    signIn(Shop::None);
    Value browser = sent["DeviceID"];
    signIn(Shop::None);
    EXPECT_EQ(sent["DeviceID"], browser);
    EXPECT_NE(browser, desktop);
    EXPECT_EQ(Settings::current().text("webGL_fake_did").size(), 32u);
}

TEST_F(SignInTest, GameCenterIsAskedOnceAndItsSilenceIsCounted) {
    script(
        R"({"gaming": {"facts": {"player": {"id": "g"}}, "authenticate": {"answer": {"signedIn": true}, "seconds": 9}}})");
    // The answer takes 9 seconds, and the sign-in goes out without the id before that. Waiting 12
    // lets the late answer arrive, which must not undo the count of 3.
    Settings::current().set("gcFails", 2);
    EXPECT_EQ(signIn(Shop::Apple, {}, 12), "Facebook Apple GameCenter Tamberlane DeviceID ");
    EXPECT_EQ(Settings::current().integer("gcFails"), 3) << "the late answer changes nothing";
    // Without the count, the limit of three silences cannot be what stops a second question, so
    // the single call shows that the silence itself is remembered.
    Settings::current().remove("gcFails");
    EXPECT_EQ(signIn(Shop::Apple), "Facebook Apple GameCenter Tamberlane DeviceID ");
    EXPECT_EQ(asked("gaming", "authenticate"), 1u);
}

TEST_F(SignInTest, GameCenterIsLeftAloneAfterThreeSilences) {
    Settings::current().set("gcFails", 3);
    signIn(Shop::Apple);
    EXPECT_EQ(asked("gaming", "authenticate"), 0u);
}

TEST_F(SignInTest, GameNetworksAreRememberedOnceTheyHaveAnswered) {
    script(
        R"({"gaming": {"facts": {"available": true, "player": {"id": "g"}}, "authenticate": {"answer": {"signedIn": true}}}})");
    // Starting at 2, one below the limit, still lets the question through, and the answer takes
    // the count back to 0.
    Settings::current().set("gcFails", 2);
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(signIn(Shop::Apple, {}, 10), "Facebook Apple GameCenter=g Tamberlane DeviceID ");
        EXPECT_EQ(signIn(Shop::Google), "Facebook GooglePlayGameServices=g Tamberlane DeviceID ");
    }
    // Four sign-ins make two questions, as the second round uses what was remembered for each of
    // the two networks.
    EXPECT_EQ(asked("gaming", "authenticate"), 2u);
    EXPECT_EQ(Settings::current().integer("gcFails"), 0);
}

TEST_F(SignInTest, AppleIsPromptedOnceAndThenOnlyAskedWhetherItStillHolds) {
    script(R"({"signIn": {"state": {"answer": "authorized"}, "signIn": {"answer": {"user": "u", "token": "t"}}}})");
    EXPECT_EQ(signIn(Shop::None, {{Apple}}), "Facebook Apple=u DeviceID ");
    EXPECT_EQ(signIn(Shop::None), "Facebook Apple=u DeviceID ");
    EXPECT_EQ(sent["Apple"]["authKey"], Value("t"));
    // This replaces the state alone; the scripted signIn answer stays and serves the second prompt
    // below.
    script(R"({"signIn": {"state": {"answer": "revoked"}}})");
    EXPECT_EQ(signIn(Shop::None), "Facebook Apple DeviceID ");
    EXPECT_EQ(asked("signIn", "signIn"), 1u);
    EXPECT_EQ(signIn(Shop::None, {{Apple}}), "Facebook Apple=u DeviceID ");
    EXPECT_EQ(asked("signIn", "signIn"), 2u);
}

TEST_F(SignInTest, FacebookIsAskedForWhatItHasNotGrantedOnceAWeek) {
    script(
        R"({"social": {"logIn": {"facts": {"login": {"user": "f", "token": "t", "permissions": ["public_profile"]}}}}})");
    PublishingEngine::AuthenticationFacebook::OnNewConnection->add([this] { tell("new"); });
    Settings::current().set("fb_last_read", "some day");
    EXPECT_EQ(signIn(Shop::Canvas), "Facebook=f ");
    // The scripted login grants public_profile alone, so a second call, at index 1, asks for email
    // as well.
    EXPECT_EQ(Json::write(outside.calls("social", "logIn").at(1)["permissions"]), R"(["public_profile","email"])");
    EXPECT_EQ(signIn(Shop::Amazon), "Facebook=f DeviceID ");
    EXPECT_EQ(take(), "new in in ");

    // The days add up: after 6.9 the count stays at 2, and 0.2 more makes 7.1, past the week, so a
    // third call follows.
    for (auto [days, logIns] : {std::pair{6.9, 2u}, {0.2, 3u}}) {
        Clock::current().advance(days * 86400);
        signIn(Shop::Canvas);
        EXPECT_EQ(asked("social", "logIn"), logIns);
    }
}

TEST_F(SignInTest, ThePlatformOfOffersCountsOnlyWithAnId) {
    setting("mediationSDK_enabled", "1");
    auto& wrapper = Object::make("m").add<MediationWrapper>();
    for (const char* who : {"a", "b"}) wrapper.initialize([this, who](const Value&) { tell(who); });
    wrapper.onTamberlaneStateChange.add([this](auto) { tell("changed"); });
    frames(2);
    EXPECT_EQ(take(), "a b ");
    EXPECT_EQ(asked("ads", "start"), 1u);

    auto say = [&](const char* status, const char* id) {
        wrapper.handleEvent("com.tamberlane.sdk.app-connect-manager.state-did-change",
                            {{"status", status}, {"account_id", id}});
        frames();
    };
    say("connected", "x");
    // The second event changes the id but not the status, so "changed" is told once, while the
    // sign-in must send the newer y.
    say("connected", "y");
    EXPECT_EQ(take(), "changed ");
    EXPECT_THAT(signIn(Shop::Google, {{Tamberlane}}), testing::HasSubstr("Tamberlane=y "));
    EXPECT_EQ(asked("offers", "signUp"), 0u);
    say("disconnected", "");
    EXPECT_THAT(signIn(Shop::Google), testing::HasSubstr("Tamberlane "));
}

TEST_F(SignInTest, AnOfferThatWasOpenedIsPassedOn) {
    auto& wrapper = Object::make("m").add<MediationWrapper>();
    wrapper.onTamberlaneOfferRecieved.add(
        [this](const TamberlaneOfferRequest& offer) { tell(offer.ToString() + Json::write(offer.payload())); });
    wrapper.handleEvent("com.tamberlane.sdk.iap-manager.user-did-open-invalid-iap-offer-by-url",
                        {{"offer_id", 7}, {"offer_payload", R"({"a":1})"}});
    EXPECT_EQ(take(), "");
    // The event is handed on with the next frame, not within handleEvent().
    frames();
    EXPECT_EQ(take(), R"(Tamberlane Offer Request: offer_id: 7, return type: Invalid{"a":1} )");
}

TEST(PublishingSessions, TellWhereAccountsLeadAndKeepTheirSecrets) {
    using State = PublishingSession::ConnectedState;
    // Apple has no state but a foreign id, which makes it cross-connected. Other is a number
    // instead of a map, so it is not counted, yet supportInfo() keeps it.
    PublishingSession session(
        *Json::read(R"({"userId": 5, "auth": "s", "platforms": {"DeviceID": {"state": "connected", "auth": "s"},
        "Apple": {"foreignId": 6, "foreignAuth": "s"}, "Other": 1}})")
             .ifMap());
    EXPECT_EQ(session.getConnectionState(DeviceID), State::Connected);
    EXPECT_EQ(session.getConnectionState(Apple), State::CrossConnected);
    EXPECT_EQ(session.getConnectionState(Facebook), State::NotConnected);
    EXPECT_EQ(session.connections(), 2);
    // Each auth and foreignAuth has to be missing here, since base64 hides nothing.
    EXPECT_EQ(Bytes::fromBase64(session.supportInfo()),
              R"({"userId":5,"platforms":{"DeviceID":{"state":"connected"},"Apple":{"foreignId":6},"Other":1}})");
    EXPECT_EQ(session.getForeignAuth(Apple), Text("s"));
    EXPECT_FALSE(PublishingSession({{"platforms", "x"}}).getForeignId(Apple));
}

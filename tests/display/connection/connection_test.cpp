#include "display/connection/heartbeat.hpp"
#include "display/connection/modal_connection_error.hpp"
#include "display/connection/modal_refused.hpp"
#include "display/connection/session_observers.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"
#include "engine/text/label.hpp"
#include "net/pipeline/server_time.hpp"
#include "tests/net/server_test.hpp"

namespace {
class ConnectionTest : public ServerTest {
protected:
    ConnectionTest() { Files::useResources(std::make_unique<DesktopFolder>("content")); }
    template <class T>
    T& add() {
        return Object::make("screen").add<T>();
    }
};
}  // namespace

TEST_F(ConnectionTest, TheServerHearsThatThePlayerIsThere) {
    TypeSelect::Singleton().append("settings", {{"59", Map{{"value", "30"}}}, {"129", Map{{"value", "0"}}}});
    Object& screen = add<Heartbeat>().object();
    seconds(29);
    EXPECT_EQ(commands(), "");
    seconds(62);
    EXPECT_EQ(commands(), "Heartbeat Heartbeat Heartbeat");
    screen.destroy();
    seconds(60);
    EXPECT_EQ(commands(), "");
}

TEST_F(ConnectionTest, OneDialogTriesEverythingAgain) {
    ServerRequest::OnSocketError->add([](Action retry) { ModalConnectionError::Make(retry); });
    http.online = false;
    for (int i = 0; i < 2; ++i) ServerBase::send(ServerBase::Way::AtOnceAlone, "Look", {}, tells());
    seconds(10);
    auto open = Scene::current().findComponents<ModalConnectionError>();
    ASSERT_EQ(open.size(), 1u) << logged;
    open[0]->processBackInput();
    seconds(10);
    http.online = true;
    open[0]->tapRetry();
    seconds(2);
    EXPECT_EQ(take(), "Look:1 Look:1 ");
    EXPECT_TRUE(Scene::current().findComponents<ModalConnectionError>().empty());
}

TEST_F(ConnectionTest, TheGameKnocksAgainByItself) {
    ServerRequest::OnSocketError->add([](Action retry) { ModalConnectionError::Make(retry); });
    http.online = false;
    ServerBase::send(ServerBase::Way::AtOnceAlone, "Look", {}, tells());
    seconds(10);
    auto* asking = Scene::current().findComponent<ModalConnectionError>();
    ASSERT_TRUE(asking) << logged;
    seconds(20);
    EXPECT_EQ(Scene::current().findComponents<ModalConnectionError>(), std::vector{asking}) << "it stays where it is";
    http.online = true;
    seconds(7);
    EXPECT_EQ(take(), "Look:1 ");
    EXPECT_FALSE(Scene::current().findComponent<ModalConnectionError>());
}

TEST_F(ConnectionTest, OnlyAnExpiredSessionHoldsTheScreenUp) {
    auto& expirer = add<SessionExpirer>();
    expirer.onSessionExpire([this] { tell("next"); });
    EXPECT_EQ(take(), "next ");
    Game::expireSession([this] { tell("next"); });
    seconds(1);
    EXPECT_EQ(take(), "");
}

TEST_F(ConnectionTest, ABanCountsDownAndEnds) {
    auto text = [](const char* label) { return Scene::current().find(label)->get<Label>()->text(); };
    ModalUserBanned::Make("<b>noise</b>", ServerTime::Now() + 65);
    seconds(3);
    EXPECT_EQ(text("reason"), "Reason: " + Markup::literal("<b>noise</b>"));
    EXPECT_EQ(text("until"), "You can return in:");
    EXPECT_THAT(text("time").string(), testing::StartsWith("1m"));
    seconds(65);
    EXPECT_FALSE(Scene::current().findComponent<ModalUserBanned>());
    ModalUserBanned::Make("noise", ModalUserBanned::forGood);
    seconds(100);
    EXPECT_EQ(text("until"), "This account stays closed. Support can tell you more.");
}

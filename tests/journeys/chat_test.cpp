#include "data/user/user.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "framework/root/game.hpp"
#include "net/realtime/socket_manager.hpp"
#include "tests/journeys/support/journey.hpp"

class ChatJourney : public Journey {
protected:
    // The game's own events come in frames; so do the chat's.
    void open() {
        tap("knobs/chat");
        waitFor([] { return SharedChatClient::Singleton()->isVisible(); });
        run(0.6);
    }
    void say(const std::string& text) {
        tap("chatPanel/panel/field");
        robot.type(text);
        tap("chatPanel/panel/send");
        run(0.5);
    }
};

TEST_F(ChatJourney, AnybodyCanSayHello) {
    begin("settled");
    waitFor([] { return !SocketManager::ChatRooms().empty(); });
    open();
    say("Good evening, all. \xf0\x9f\x8d\xb5");
    look("chat");
    tap("chatPanel/panel/emoji");
    run(0.5);
    look("emojis");
    back();
    run(0.5);
    back();
    look("closed");
}

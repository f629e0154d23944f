#pragma once

#include "bingo/room/bingo_room_settings.hpp"
#include "engine/scene/component.hpp"

class ServerRequest;

// Turns the choice of a room and of a number of cards into a running round; it stands on every screen from which one
// can be started. It looks at the price, may show a film, tells the server, which charges, hands out what comes before
// the round, and opens the bingo screen.
class BingoPrepare : public Component {
    REGISTERED_CLASS
public:
    using Callback = std::function<void(const ServerRequest*)>;  // the server's answer, or none when it was not asked

    // Does nothing while a launch runs. The room needs its row of "prefabs".
    void playBingoCore(int32_t cardAmount, BingoRoomSettingsPtr bingoRoom, Callback callback = {});

    static bool prepareStarted();  // toasts and pop-ups stay back meanwhile
    static bool isLaunching();     // the same, and until this screen has gone
    Event<> onQueueComplete;       // before the screen changes

    void setAudioMix();

private:
    class Launch;
    std::weak_ptr<Launch> _launch;
};

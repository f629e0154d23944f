#pragma once

#include <optional>
#include <string>

#include "base/log/log.hpp"
#include "engine/files/memory_folder.hpp"
#include "tests/journeys/support/journey_server.hpp"

class ScriptedHttp;

// Who plays, and on what.
struct JourneyStart {
    std::string player = "new";  // one of server/players
    std::string rows = "{}";     // over that player's, as JSON: {"currencies": {"27": {"amount": 50}}}
    std::string profile = {};    // one of content/profiles; else a desktop
    std::string language = {};   // the device's, as a code; else JOURNEY_LANGUAGE
    double clockError = 0;       // seconds that the device's clock is ahead
    bool popUps = false;         // the lobby's queue shows gifts, level-ups, notices and offers
    bool dailyGift = true;       // is among them when it is due
    bool unlocks = false;        // what a round has opened is celebrated
    bool firstPlay = false;      // he is greeted, and led through a first round; else he has seen all that
    bool online = true;
    bool waits = true;  // for the lobby; else the journey begins with the loading screen
    // In the game's world before each start, to script the outside services, for example.
    std::function<void()> prepare = {};
};

// A device with the game on it. Its files outlast the game, which runs in a world of its own from launch to kill.
class JourneyDevice {
public:
    static constexpr double secondsPerFrame = 1.0 / 30;

    JourneyDevice(JourneyServer& server, JourneyStart start, std::function<void(LogKind, std::string_view)> log);
    ~JourneyDevice();

    const JourneyStart& start() const { return _start; }

    void launch(double utc, uint64_t seed);
    void kill();  // without a warning: what was not written is lost
    bool running() const { return _world != nullptr; }
    World& world() { return *_world; }

    // The true time, as far as this device has come. It stands still while another one is played.
    double time();
    void catchUp(double utc);

    // Without a connection posts fail, replies on their way get lost, and the socket closes.
    void setOnline(bool online);
    // The socket still seems open, but nothing arrives any more on either side. The next one is sound.
    void stallSocket();
    ScriptedHttp& web();  // answers for all addresses but the server's

private:
    class Web;
    class Socket;
    void chooseProfile() const;
    void withServer(const std::function<void(PracticeGame&)>& call);

    JourneyServer& _server;
    JourneyStart _start;
    std::function<void(LogKind, std::string_view)> _log;
    MemoryFolder _persistent, _cache;
    bool _online = _start.online;
    double _time = 0;
    std::vector<std::weak_ptr<Socket>> _sockets;
    std::unique_ptr<World> _world;
};

#pragma once

#include <cstdint>
#include <functional>
#include <vector>

// A wire between a game and its server on this device that breaks as a test likes. It works whenever it is polled.
class Wire {
public:
    explicit Wire(uint16_t server);
    ~Wire();
    Wire(const Wire&) = delete;

    static int connectTo(uint16_t port);  // a plain socket; -1 when nobody listens there

    uint16_t port() const { return _port; }
    void poll();

    // How many bytes pass before a connection breaks: towards the server, and back.
    struct Length {
        int64_t there = INT64_MAX, back = INT64_MAX;
    };
    std::function<Length()> next = [] { return Length(); };  // asked for each new connection
    void cut();                                              // all that are open

private:
    struct Connection {
        int client, server;
        Length left;
    };
    static bool pass(int from, int to, int64_t& left);

    int _listening;
    uint16_t _port = 0, _server;
    std::vector<Connection> _connections;
};

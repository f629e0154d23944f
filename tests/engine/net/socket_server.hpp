#pragma once

#include <functional>
#include <string>
#include <thread>

// A server that says exactly what a test tells it to, however wrong, to each connection in turn.
class SocketServer {
public:
    class Client {
    public:
        explicit Client(int socket) : _socket(socket) {}
        std::string hear() const;           // what came, up to 64 KiB at a time; "" when the other side has gone
        void say(std::string bytes) const;  // its own copy: the test goes on as soon as it has heard it
        void waitForEnd() const;
        int socket() const { return _socket; }

    private:
        int _socket;
    };

    explicit SocketServer(std::function<void(const Client&)> serve);
    ~SocketServer();

    std::string address(std::string_view scheme = "http") const;

private:
    int _listening, _port = 0;
    std::thread _thread;
};

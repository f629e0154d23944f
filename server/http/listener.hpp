#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "server/http/form.hpp"

struct Question {
    std::string path;
    Form form;                                    // empty for anything but a post
    std::string key = {}, knownChange = {};       // see PostHeaders; empty when they were not sent
    std::string knownTag = {};                    // of the file that the browser has
    bool takesGzip = false, takesBrotli = false;  // how answers may be packed
};

struct Answer {
    std::string body;
    int status = 200;
    std::string type = "application/json";
    std::string packed = {};  // how it is: "gzip" or "br"
    size_t unpackedSize = 0;  // 0 when nobody needs to know
    std::string tag = {};     // changes with the file; without one nobody should keep it
    bool lasts = false;       // what lies at this address never changes
};

// The other end of a WebSocket. It may be kept for as long as one likes; once closed, what is sent is lost. One
// that does not read what it is sent, or says too much at once, is closed.
class Peer {
public:
    virtual ~Peer() = default;
    virtual void send(std::string text) = 0;
    virtual void close() = 0;

    std::function<void(std::string_view)> onMessage;
    std::function<void()> onClose;
};

// Serves HTTP and WebSocket on this device only, on one thread: the one that calls run() or poll(). Requests that are
// too large, too slow, malformed, or made by a web page from elsewhere never reach the handlers.
class Listener {
public:
    struct Handlers {
        std::function<Answer(const Question&)> onQuestion;
        std::function<void(const std::shared_ptr<Peer>&)> onPeer;
    };

    // Of each kind, at a time. Those that come on top are turned away.
    static constexpr int mostConnections = 256, mostPeers = 64;

    // Port 0 takes a free one. Throws when the port is taken.
    Listener(uint16_t port, Handlers handlers);
    ~Listener();

    uint16_t port() const;
    void run();   // until stop() or a signal to end
    void poll();  // does what there is to do now
    void stop();

    void every(double seconds, std::function<void()> call);

private:
    struct Machine;
    std::unique_ptr<Machine> _machine;
};

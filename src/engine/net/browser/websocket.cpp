/*
 * Ties socket objects to the page by number: calls go out with the object's id, and what the page
 * reports comes back through `lines` to the Line of that id. An entry lasts from open() until the
 * object is destroyed, and reports without an entry are dropped.
 */
#include "engine/net/websocket.hpp"

#include <cstdlib>

#include "engine/net/browser/browser.hpp"

// See network.js.
extern "C" {
void socketOpen(int id, const char* address);
void socketSend(int id, const char* bytes, size_t size);
void socketClose(int id);
}

namespace {
std::unordered_map<int, WebSocket::Line> lines;  // of the sockets that the page still tells about

class BrowserSocket : public WebSocket {
public:
    ~BrowserSocket() override {
        // Removed first, so that closing the socket can no longer reach a Line whose object is
        // going.
        lines.erase(_id);
        socketClose(_id);
    }
    void send(std::string bytes) override { socketSend(_id, bytes.data(), bytes.size()); }
    // The entry stays, so the page's report of the closing still arrives.
    void close() override { socketClose(_id); }

protected:
    void open(const std::string& address, Line line) override {
        lines.emplace(_id, std::move(line));
        socketOpen(_id, address.c_str());
    }

private:
    static inline int last = 0;
    // Numbers are not used again, so a late report cannot reach a newer socket.
    int _id = ++last;
};

template <class Call>
void tell(int id, Call call) {
    if (auto found = lines.find(id); found != lines.end()) call(found->second);
}
}  // namespace

// The page calls these. What it brings lies in memory that is freed here.
extern "C" {
void socketOpened(int id) {
    tell(id, [](WebSocket::Line& line) { line.opened(); });
}
void socketHeard(int id, char* text, size_t size) {
    tell(id, [&](WebSocket::Line& line) { line.heard({text, size}); });
    // Freed after the call, which reads it, and also when nobody listens.
    std::free(text);
}
void socketClosed(int id, bool failed) {
    tell(id, [&](WebSocket::Line& line) {
        // A broken connection is told twice, first as failed and then as closed.
        if (failed) line.failed("the connection broke off");
        line.closed();
    });
}
}

WebSocket::Maker makeBrowserWebSockets() {
    return [] { return std::make_shared<BrowserSocket>(); };
}

#include "engine/net/websocket.hpp"

#include "base/life/world.hpp"
#include "engine/net/address.hpp"
#include "engine/run/inbox.hpp"

namespace {
// Where there is no backend, every connection fails.
class NoSocket : public WebSocket {
public:
    void send(std::string) override {}
    void close() override {}

protected:
    void open(const std::string&, Line line) override {
        line.failed("there is no network");
        line.closed();
    }
};

struct SocketMaker {
    WebSocket::Maker make = [] { return std::make_shared<NoSocket>(); };
};
PerWorld<SocketMaker> socketMaker;
}  // namespace

std::shared_ptr<WebSocket> WebSocket::connect(std::string_view text) {
    auto socket = socketMaker->make();
    Line line(socket);
    auto address = NetAddress::read(text);
    std::string refused = refusal(address);
    if (refused.empty() && !address->scheme.starts_with("ws")) refused = "Unsupported protocol: " + address->scheme;
    if (refused.empty()) {
        socket->open(std::string(text), line);
    } else {
        line.failed(refused);
        line.closed();
    }
    return socket;
}

void WebSocket::use(Maker maker) {
    socketMaker->make = std::move(maker);
}

void WebSocket::detach() {
    onOpen.clear();
    onText.clear();
    onError.clear();
    onClose.clear();
    _closed = true;
}

WebSocket::Line::Line(const std::shared_ptr<WebSocket>& socket) : _inbox(Inbox::current()), _socket(socket) {}

void WebSocket::Line::post(std::function<void(WebSocket&)> call) const {
    _inbox->post([weak = _socket, call = std::move(call)] {
        auto socket = weak.lock();
        if (socket && !socket->_closed) call(*socket);
    });
}

void WebSocket::Line::opened() const {
    post([](WebSocket& socket) { socket.onOpen(); });
}
void WebSocket::Line::heard(std::string text) const {
    post([text = std::move(text)](WebSocket& socket) { socket.onText(text); });
}
void WebSocket::Line::failed(std::string reason) const {
    post([reason = std::move(reason)](WebSocket& socket) { socket.onError(reason); });
}
void WebSocket::Line::closed() const {
    post([](WebSocket& socket) {
        socket._closed = true;
        socket.onClose();
    });
}

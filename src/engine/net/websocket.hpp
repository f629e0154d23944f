#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "base/life/event.hpp"

class Inbox;

// One connection to a server that speaks when it likes. Binary frames go out, texts come in. Events are raised at the
// beginning of a frame, and the close is the last one, also when the connection never came about. Whoever lets go of
// the socket closes it and hears nothing more.
class WebSocket : public std::enable_shared_from_this<WebSocket> {
public:
    using Maker = std::function<std::shared_ptr<WebSocket>()>;

    // "ws" or "wss". Returns at once; what went wrong is told by the events.
    static std::shared_ptr<WebSocket> connect(std::string_view address);
    static void use(Maker maker);

    virtual ~WebSocket() = default;

    Event<> onOpen;
    Event<const std::string&> onText;
    Event<const std::string&> onError;
    Event<> onClose;

    virtual void send(std::string bytes) = 0;  // lost while the connection is not open
    virtual void close() = 0;
    void detach();  // no event will be raised any more

    // What a backend's thread holds of a socket. Anything said after the close is ignored.
    class Line {
    public:
        explicit Line(const std::shared_ptr<WebSocket>& socket);
        void opened() const;
        void heard(std::string text) const;
        void failed(std::string reason) const;
        void closed() const;

    private:
        void post(std::function<void(WebSocket&)> call) const;
        std::shared_ptr<Inbox> _inbox;
        std::weak_ptr<WebSocket> _socket;
    };

protected:
    virtual void open(const std::string& address, Line line) = 0;

private:
    bool _closed = false;
};

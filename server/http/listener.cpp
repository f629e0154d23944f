#include "server/http/listener.hpp"

#include <boost/asio/signal_set.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>

#include "base/life/guard.hpp"
#include "engine/net/address.hpp"

// The only file of the server that includes this library: it is slow to compile.
namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
namespace websocket = beast::websocket;
using tcp = asio::ip::tcp;
using Error = boost::system::error_code;
using Request = http::request<http::string_body>;

namespace {
constexpr auto patience = std::chrono::seconds(30), idle = std::chrono::seconds(600);
constexpr size_t largestPost = 16 << 20, largestMessage = 1 << 20, mostConnections = 256;

std::string_view view(beast::string_view text) {
    return {text.data(), text.size()};
}

// Web pages can make a browser talk to this device. They give themselves away by their own address.
bool fromThisDevice(const Request& request) {
    auto host = NetAddress::read("http://" + std::string(request[http::field::host]));
    if (!host || !host->loopback()) return false;
    auto origin = request.find(http::field::origin);
    if (origin == request.end()) return true;
    auto page = NetAddress::read(view(origin->value()));
    return page && page->loopback();
}

// One WebSocket, kept by its pending operations. Others hold its peer, which may outlive it and the listener.
class Conversation : public std::enable_shared_from_this<Conversation> {
public:
    explicit Conversation(beast::tcp_stream stream) : _stream(std::move(stream)) {}

    void accept(const Request& request, std::function<void(const std::shared_ptr<Peer>&)> onPeer) {
        beast::get_lowest_layer(_stream).expires_never();
        _stream.set_option(websocket::stream_base::timeout{patience, std::chrono::seconds(60), true});
        _stream.read_message_max(largestMessage);
        _stream.text(true);
        _stream.async_accept(request, [me = shared_from_this(), onPeer = std::move(onPeer)](Error error) {
            if (error) return;
            me->_peer = std::make_shared<OpenPeer>(me);
            guard("new peer", [&] { onPeer(me->_peer); });
            me->read();
        });
    }

private:
    class OpenPeer : public Peer {
    public:
        explicit OpenPeer(const std::shared_ptr<Conversation>& conversation) : _conversation(conversation) {}
        void send(std::string text) override {
            if (auto open = _conversation.lock()) open->send(std::move(text));
        }
        void close() override {
            if (auto open = _conversation.lock()) open->close();
        }

    private:
        std::weak_ptr<Conversation> _conversation;
    };

    void send(std::string text) {
        if (_closed) return;
        _outgoing.push_back(std::move(text));
        if (_outgoing.size() == 1) write();
    }
    void close() {
        if (!std::exchange(_closed, true))
            _stream.async_close(websocket::close_code::normal, [me = shared_from_this()](Error) {});
    }

    void read() {
        _stream.async_read(_incoming, [me = shared_from_this()](Error error, size_t) {
            if (error) return me->end();
            std::string message = beast::buffers_to_string(me->_incoming.data());
            me->_incoming.consume(me->_incoming.size());
            if (me->_peer->onMessage) guard("message", [&] { me->_peer->onMessage(message); });
            me->read();
        });
    }
    void write() {
        _stream.async_write(asio::buffer(_outgoing.front()), [me = shared_from_this()](Error error, size_t) {
            if (error) return;  // the pending read ends the conversation
            me->_outgoing.pop_front();
            if (!me->_outgoing.empty()) me->write();
        });
    }
    void end() {
        _closed = true;
        if (_peer->onClose) guard("closed peer", _peer->onClose);
        _peer->onMessage = {};  // what they hold may hold the peer
        _peer->onClose = {};
    }

    websocket::stream<beast::tcp_stream> _stream;
    std::shared_ptr<Peer> _peer;
    beast::flat_buffer _incoming;
    std::deque<std::string> _outgoing;
    bool _closed = false;
};

// One HTTP connection: answers its requests one after the other.
class Connection : public std::enable_shared_from_this<Connection> {
public:
    Connection(tcp::socket socket, const Listener::Handlers& handlers, int& count)
        : _stream(std::move(socket)), _handlers(handlers), _count(count) {
        ++_count;
    }
    ~Connection() { --_count; }

    void read() {
        _parser.emplace();
        _parser->header_limit(16 << 10);
        _parser->body_limit(largestPost);
        _stream.expires_after(_onSent ? idle : patience);
        http::async_read(_stream, _buffer, *_parser, [me = shared_from_this()](Error error, size_t) {
            me->settle(!error || (error != beast::error::timeout && me->keptAwhile()));
            if (error == http::error::body_limit || error == http::error::header_limit)
                me->send({"too large", 413, "text/plain"}, false);
            else if (!error)
                me->take(me->_parser->release());
        });
    }

private:
    void take(const Request& request) {
        if (!fromThisDevice(request)) return send({"only for this device", 403, "text/plain"}, false);
        if (websocket::is_upgrade(request)) {
            if (_handlers.onPeer) std::make_shared<Conversation>(std::move(_stream))->accept(request, _handlers.onPeer);
            return;
        }
        Question question;
        question.path = view(request.target()).substr(0, view(request.target()).find('?'));
        if (request.method() == http::verb::post) {
            auto form = Form::read(view(request[http::field::content_type]), request.body());
            if (!form) return send({"not a form", 400, "text/plain"}, request.keep_alive());
            question.form = std::move(*form);
        }
        Answer answer{"the server failed", 500, "text/plain"};
        guard("request", [&] { answer = _handlers.onQuestion(question); });
        send(std::move(answer), request.keep_alive());
    }

    void send(Answer answer, bool keep) {
        _response = {};
        _response.result(static_cast<unsigned>(answer.status));
        _response.set(http::field::content_type, answer.type);
        _response.keep_alive(keep);
        _response.body() = std::move(answer.body);
        _response.prepare_payload();
        _onSent = std::move(answer.onSent);
        http::async_write(_stream, _response, [me = shared_from_this(), keep](Error error, size_t) {
            me->_sentAt = std::chrono::steady_clock::now();
            if (error) return me->settle(false);
            if (!keep) {
                Error ignored;
                me->_stream.socket().shutdown(tcp::socket::shutdown_send, ignored);
            }
            me->read();
        });
    }

    // What was written may still get lost. Whoever asks again over the same connection, or closes it later than anybody
    // waits for an answer, has got this one. One that is never heard of again may be at the end of a broken wire.
    // Clients that never keep a connection cannot tell.
    void settle(bool delivered) {
        if (auto onSent = std::exchange(_onSent, {})) guard("sent answer", [&] { onSent(delivered); });
    }
    bool keptAwhile() const {
        return !_response.keep_alive() || std::chrono::steady_clock::now() - _sentAt > std::chrono::seconds(20);
    }

    beast::tcp_stream _stream;
    const Listener::Handlers& _handlers;
    int& _count;
    beast::flat_buffer _buffer;
    boost::optional<http::request_parser<http::string_body>> _parser;
    http::response<http::string_body> _response;
    std::function<void(bool)> _onSent;
    std::chrono::steady_clock::time_point _sentAt;
};
}  // namespace

struct Listener::Machine {
    Machine(uint16_t port, Handlers h)
        : handlers(std::move(h)), acceptor(io, {asio::ip::address_v4::loopback(), port}) {
        accept();
    }

    void accept() {
        acceptor.async_accept([this](Error error, tcp::socket socket) {
            if (error == asio::error::operation_aborted) return;
            if (!error && connections < static_cast<int>(mostConnections))
                std::make_shared<Connection>(std::move(socket), handlers, connections)->read();
            accept();
        });
    }

    struct Repeat {
        asio::steady_timer timer;
        std::chrono::duration<double> pause;
        std::function<void()> call;
        void start() {
            timer.expires_after(std::chrono::duration_cast<std::chrono::nanoseconds>(pause));
            timer.async_wait([this](Error error) {
                if (error) return;
                guard("timer", call);
                start();
            });
        }
    };

    int connections = 0;  // outlives them, like the handlers
    Handlers handlers;
    asio::io_context io{1};
    tcp::acceptor acceptor;
    std::deque<Repeat> repeats;
};

Listener::Listener(uint16_t port, Handlers handlers) : _machine(std::make_unique<Machine>(port, std::move(handlers))) {}
Listener::~Listener() = default;

uint16_t Listener::port() const {
    return _machine->acceptor.local_endpoint().port();
}
void Listener::run() {
    asio::signal_set signals(_machine->io, SIGINT, SIGTERM);
    signals.async_wait([this](Error error, int) {
        if (!error) stop();
    });
    _machine->io.run();
}
void Listener::poll() {
    _machine->io.poll();
}
void Listener::stop() {
    _machine->io.stop();
}
void Listener::every(double seconds, std::function<void()> call) {
    auto& repeat = _machine->repeats.emplace_back(
        Machine::Repeat{asio::steady_timer(_machine->io), std::chrono::duration<double>(seconds), std::move(call)});
    repeat.start();
}

#include "server/http/listener.hpp"

#include <boost/asio/signal_set.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>

#include "base/codec/gzip.hpp"
#include "base/life/guard.hpp"
#include "base/text/strings.hpp"
#include "engine/net/address.hpp"
#include "net/wire/post_headers.hpp"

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
constexpr auto pauseAfterFailure = std::chrono::milliseconds(100);
// What a page from here may use: nothing from elsewhere, and nobody shows it inside his own. It runs only the scripts
// and programs that are files here; its looks stand in the page itself.
constexpr const char* pagePolicy =
    "default-src 'self' data: blob:; script-src 'self' 'wasm-unsafe-eval'; style-src 'self' 'unsafe-inline'; "
    "object-src 'none'; base-uri 'none'; form-action 'none'; frame-ancestors 'none'";
constexpr size_t largestPost = 16 << 20, largestMessage = 16 << 10, mostUnsent = 1 << 20;

// Counts for as long as it lives.
class Counted {
public:
    explicit Counted(int& count) : _count(count) { ++_count; }
    ~Counted() { --_count; }
    Counted(const Counted&) = delete;

private:
    int& _count;
};
struct Visitors {
    int connections = 0, peers = 0;
};

std::string_view view(beast::string_view text) {
    return {text.data(), text.size()};
}

// Web pages can make a browser talk to this device. They give themselves away by their own address: only those that
// came from here may.
bool fromThisDevice(const Request& request) {
    auto host = NetAddress::read("http://" + std::string(request[http::field::host]));
    if (!host || !host->loopback()) return false;
    auto origin = request.find(http::field::origin);
    if (origin == request.end()) return true;
    auto page = NetAddress::read(view(origin->value()));
    return page && page->loopback() && page->port == host->port;
}

// Texts shrink to a fifth, which a phone feels. Pictures, sounds and packs are small as they come.
void pack(Answer& answer) {
    constexpr size_t worthIt = 1500;
    bool text = answer.type.starts_with("text/") || answer.type == "application/json";
    if (!answer.packed.empty() || !text || answer.body.size() < worthIt) return;
    answer.unpackedSize = answer.body.size();
    answer.body = Gzip::pack(answer.body);
    answer.packed = "gzip";
}

// One WebSocket, kept by its pending operations. Others hold its peer, which may outlive it and the listener.
class Conversation : public std::enable_shared_from_this<Conversation> {
public:
    Conversation(beast::tcp_stream stream, int& count) : _stream(std::move(stream)), _counted(count) {}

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
        _unsent += text.size() + sizeof text;
        if (_unsent > mostUnsent) return hangUp();
        _outgoing.push_back(std::move(text));
        if (_outgoing.size() == 1) write();
    }
    void close() {
        if (!std::exchange(_closed, true))
            _stream.async_close(websocket::close_code::normal, [me = shared_from_this()](Error) {});
    }
    // Without a goodbye, which would only wait behind the rest. The pending read ends the conversation.
    void hangUp() {
        _closed = true;
        beast::get_lowest_layer(_stream).close();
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
            me->_unsent -= me->_outgoing.front().size() + sizeof(std::string);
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
    size_t _unsent = 0;  // bytes that they take
    Counted _counted;
    bool _closed = false;
};

// One HTTP connection: answers its requests one after the other.
class Connection : public std::enable_shared_from_this<Connection> {
public:
    Connection(tcp::socket socket, const Listener::Handlers& handlers, Visitors& visitors)
        : _stream(std::move(socket)), _handlers(handlers), _visitors(visitors) {}

    void read(std::chrono::seconds within) {
        _parser.emplace();
        _parser->header_limit(16 << 10);
        _parser->body_limit(largestPost);
        _stream.expires_after(within);
        http::async_read(_stream, _buffer, *_parser, [me = shared_from_this()](Error error, size_t) {
            if (error == http::error::body_limit || error == http::error::header_limit)
                me->send({"too large", 413, "text/plain"}, false);
            else if (!error)
                me->take(me->_parser->release());
        });
    }

private:
    void take(const Request& request) {
        _headOnly = request.method() == http::verb::head;
        if (!fromThisDevice(request)) return send({"only for this device", 403, "text/plain"}, false);
        if (websocket::is_upgrade(request)) {
            if (!_handlers.onPeer || _visitors.peers >= Listener::mostPeers)
                return send({"no room", 503, "text/plain"}, false);
            return std::make_shared<Conversation>(std::move(_stream), _visitors.peers)
                ->accept(request, _handlers.onPeer);
        }
        bool posts = request.method() == http::verb::post;
        if (!posts && !_headOnly && request.method() != http::verb::get)
            return send({"only GET, HEAD and POST", 405, "text/plain"}, request.keep_alive());
        Question question;
        question.path = view(request.target()).substr(0, view(request.target()).find('?'));
        question.key = view(request[PostHeaders::key]);
        question.knownChange = view(request[PostHeaders::knownChange]);
        question.knownTag = Strings::replace(std::string(view(request[http::field::if_none_match])), "\"", "");
        std::string_view takes = view(request[http::field::accept_encoding]);
        question.takesGzip = takes.find("gzip") != takes.npos;
        question.takesBrotli = takes.find("br") != takes.npos;
        if (posts) {
            auto form = Form::read(view(request[http::field::content_type]), request.body());
            if (!form) return send({"not a form", 400, "text/plain"}, request.keep_alive());
            question.form = std::move(*form);
        }
        Answer answer{"the server failed", 500, "text/plain"};
        guard("request", [&] {
            answer = _handlers.onQuestion(question);
            if (question.takesGzip) pack(answer);
        });
        send(std::move(answer), request.keep_alive());
    }

    void send(Answer answer, bool keep) {
        _response = {};
        _response.result(static_cast<unsigned>(answer.status));
        _response.set(http::field::content_type, answer.type);
        _response.set(http::field::cache_control, answer.lasts         ? "max-age=31536000, immutable"
                                                  : answer.tag.empty() ? "no-store"
                                                                       : "no-cache");
        if (!answer.tag.empty()) {
            _response.set(http::field::etag, "\"" + answer.tag + "\"");
            _response.set(http::field::vary, "Accept-Encoding");
        }
        _response.set("X-Content-Type-Options", "nosniff");
        _response.set("Cross-Origin-Resource-Policy", "same-origin");
        _response.set("Content-Security-Policy", pagePolicy);
        if (!answer.packed.empty()) _response.set(http::field::content_encoding, answer.packed);
        // Browsers only tell their pages how much has come once it is unpacked.
        if (answer.unpackedSize > 0) _response.set("Unpacked-Length", std::to_string(answer.unpackedSize));
        _response.keep_alive(keep);
        _response.body() = std::move(answer.body);
        _response.prepare_payload();
        if (_headOnly) _response.body().clear();  // only its length is told
        _serializer.emplace(_response);
        write(keep);
    }

    // On a slow line a large answer takes long. It has all the time it needs while it moves.
    void write(bool keep) {
        _stream.expires_after(patience);
        http::async_write_some(_stream, *_serializer, [me = shared_from_this(), keep](Error error, size_t) {
            if (error) return;
            if (!me->_serializer->is_done()) return me->write(keep);
            if (!keep) {
                Error ignored;
                me->_stream.socket().shutdown(tcp::socket::shutdown_send, ignored);
            }
            me->read(keep ? idle : patience);
        });
    }

    beast::tcp_stream _stream;
    const Listener::Handlers& _handlers;
    Visitors& _visitors;
    Counted _counted{_visitors.connections};
    beast::flat_buffer _buffer;
    boost::optional<http::request_parser<http::string_body>> _parser;
    http::response<http::string_body> _response;
    boost::optional<http::response_serializer<http::string_body>> _serializer;
    bool _headOnly = false;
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
            if (error) return acceptLater();
            if (visitors.connections < mostConnections)
                std::make_shared<Connection>(std::move(socket), handlers, visitors)->read(patience);
            accept();
        });
    }
    // What has failed, for want of descriptors perhaps, would fail again at once, and again.
    void acceptLater() {
        rest.expires_after(pauseAfterFailure);
        rest.async_wait([this](Error error) {
            if (!error) accept();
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

    Visitors visitors;  // outlives them, like the handlers
    Handlers handlers;
    asio::io_context io{1};
    tcp::acceptor acceptor;
    asio::steady_timer rest{io};
    std::deque<Repeat> repeats;
};

Listener::Listener(uint16_t port, Handlers handlers) try
    : _machine(std::make_unique<Machine>(port, std::move(handlers))) {
} catch (const boost::system::system_error& error) {
    if (error.code() == asio::error::address_in_use)
        throw GameError("another program has port " + std::to_string(port));
    throw;
}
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

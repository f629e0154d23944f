#include <boost/asio/ssl.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <deque>
#include <thread>

#include "engine/net/address.hpp"
#include "engine/net/native/native.hpp"
#include "engine/run/inbox.hpp"

// The only file of the engine that includes this library: it is slow to compile.
namespace {
namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using tcp = asio::ip::tcp;
using Error = boost::system::error_code;
using PlainStream = websocket::stream<beast::tcp_stream>;
using SecureStream = websocket::stream<beast::ssl_stream<beast::tcp_stream>>;

constexpr auto patience = std::chrono::seconds(15);

// One connection, on the network's thread. Its pending operations keep it alive.
class Session {
public:
    virtual ~Session() = default;
    virtual void start() = 0;
    virtual void send(std::string bytes) = 0;
    virtual void close() = 0;
};

template <class Stream>
class SessionOn : public Session, public std::enable_shared_from_this<SessionOn<Stream>> {
    static constexpr bool secure = std::is_same_v<Stream, SecureStream>;

public:
    template <class... Context>
    SessionOn(asio::io_context& io, NetAddress address, WebSocket::Line line, Context&... context)
        : _address(std::move(address)), _line(std::move(line)), _resolver(io), _stream(io, context...) {}

    void start() override {
        _resolver.async_resolve(_address.host, _address.port,
                                [me = this->shared_from_this()](Error error, tcp::resolver::results_type found) {
                                    if (!me->over(error)) me->connect(found);
                                });
    }

    void send(std::string bytes) override {
        if (!_open) return;
        _outgoing.push_back(std::move(bytes));
        if (_outgoing.size() == 1) write();
    }

    void close() override {
        if (std::exchange(_closing, true)) return;
        _resolver.cancel();
        if (_open)
            _stream.async_close(websocket::close_code::normal, [me = this->shared_from_this()](Error) { me->end(); });
        else
            beast::get_lowest_layer(_stream).cancel();
    }

private:
    void connect(const tcp::resolver::results_type& places) {
        auto& transport = beast::get_lowest_layer(_stream);
        transport.expires_after(patience);
        transport.async_connect(places, [me = this->shared_from_this()](Error error, tcp::endpoint place) {
            if (me->over(error)) return;
            if (!secure && !place.address().is_loopback()) return me->fail("an unencrypted connection elsewhere");
            me->encrypt();
        });
    }

    void encrypt() {
        if constexpr (secure) {
            auto& tls = _stream.next_layer();
            tls.set_verify_mode(asio::ssl::verify_peer);
            tls.set_verify_callback(asio::ssl::host_name_verification(_address.host));
            if (!SSL_set_tlsext_host_name(tls.native_handle(), _address.host.c_str())) return fail("no host name");
            tls.async_handshake(asio::ssl::stream_base::client, [me = this->shared_from_this()](Error error) {
                if (!me->over(error)) me->greet();
            });
        } else {
            greet();
        }
    }

    void greet() {
        beast::get_lowest_layer(_stream).expires_never();
        // A pulled wire is noticed because the server no longer answers pings.
        _stream.set_option(websocket::stream_base::timeout{patience, std::chrono::seconds(60), true});
        _stream.read_message_max(4 << 20);
        _stream.binary(true);
        std::string host = _address.host.find(':') == std::string::npos ? _address.host : '[' + _address.host + ']';
        _stream.async_handshake(host + ':' + _address.port, _address.path,
                                [me = this->shared_from_this()](Error error) {
                                    if (me->over(error)) return;
                                    me->_open = true;
                                    me->_line.opened();
                                    me->read();
                                });
    }

    void read() {
        _stream.async_read(_incoming, [me = this->shared_from_this()](Error error, size_t) {
            if (me->over(error)) return;
            if (me->_stream.got_text()) me->_line.heard(beast::buffers_to_string(me->_incoming.data()));
            me->_incoming.consume(me->_incoming.size());
            me->read();
        });
    }

    void write() {
        _stream.async_write(asio::buffer(_outgoing.front()), [me = this->shared_from_this()](Error error, size_t) {
            if (error) return;  // the pending read hears of it too, and ends the session
            me->_outgoing.pop_front();
            if (!me->_outgoing.empty()) me->write();
        });
    }

    // Whether the session ends here.
    bool over(Error error) {
        if (_closing || error == websocket::error::closed) {
            end();
            return true;
        }
        if (error) fail(error.message());
        return static_cast<bool>(error);
    }
    void fail(const std::string& reason) {
        _line.failed(reason);
        end();
    }
    void end() {
        _open = false;
        _line.closed();
        beast::get_lowest_layer(_stream).cancel();
    }

    NetAddress _address;
    WebSocket::Line _line;
    tcp::resolver _resolver;
    Stream _stream;
    beast::flat_buffer _incoming;
    std::deque<std::string> _outgoing;
    bool _open = false, _closing = false;
};

// The thread that all sockets of a world share.
class Network {
public:
    Network() : _tls(asio::ssl::context::tls_client), _work(asio::make_work_guard(_io)) {
        asio::post(_io, [this] { _tls.set_default_verify_paths(); });  // reads hundreds of certificates
        SSL_CTX_set_min_proto_version(_tls.native_handle(), TLS1_2_VERSION);
        _thread = std::thread([this] { _io.run(); });
    }
    ~Network() {
        _io.stop();
        _thread.join();
    }
    asio::io_context& io() { return _io; }
    asio::ssl::context& tls() { return _tls; }

private:
    std::shared_ptr<Inbox> _inbox = Inbox::current();  // so that its last owner is never a session on the thread
    asio::io_context _io;
    asio::ssl::context _tls;
    asio::executor_work_guard<asio::io_context::executor_type> _work;
    std::thread _thread;
};

class NativeSocket : public WebSocket {
public:
    explicit NativeSocket(std::shared_ptr<Network> network) : _network(std::move(network)) {}
    ~NativeSocket() override { close(); }

    void send(std::string bytes) override {
        if (_session)
            asio::post(_network->io(), [session = _session, bytes = std::move(bytes)] { session->send(bytes); });
    }
    void close() override {
        if (_session) asio::post(_network->io(), [session = _session] { session->close(); });
    }

protected:
    void open(const std::string& text, Line line) override {
        NetAddress address = *NetAddress::read(text);
        if (address.secure())
            _session = std::make_shared<SessionOn<SecureStream>>(_network->io(), address, line, _network->tls());
        else
            _session = std::make_shared<SessionOn<PlainStream>>(_network->io(), address, line);
        asio::post(_network->io(), [session = _session] { session->start(); });
    }

private:
    std::shared_ptr<Network> _network;
    std::shared_ptr<Session> _session;
};
}  // namespace

WebSocket::Maker makeNativeWebSockets() {
    return [network = std::make_shared<Network>()] { return std::make_shared<NativeSocket>(network); };
}

/*
 * Relays bytes between clients and a server over loopback TCP and breaks a connection once its
 * allowance of bytes is used up. The constructor listens on a port the kernel picks; poll()
 * accepts waiting clients, dials the server for each and moves what has arrived both ways. Nothing
 * moves between polls, so a test has to keep calling it.
 */
#include "tests/server/wire.hpp"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>

namespace {
sockaddr_in here(uint16_t port) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    return address;
}
sockaddr* plain(sockaddr_in& address) {
    return reinterpret_cast<sockaddr*>(&address);
}
}  // namespace

// Non-blocking, so that the accept loop in poll() ends with -1 once nobody waits instead of
// hanging the test.
Wire::Wire(uint16_t server) : _listening(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0)), _server(server) {
    sockaddr_in address = here(0);
    socklen_t size = sizeof address;
    if (bind(_listening, plain(address), size) == 0 && listen(_listening, 16) == 0 &&
        getsockname(_listening, plain(address), &size) == 0)
        _port = ntohs(address.sin_port);
}
Wire::~Wire() {
    cut();
    close(_listening);
}

int Wire::connectTo(uint16_t port) {
    int made = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address = here(port);
    if (connect(made, plain(address), sizeof address) == 0) return made;
    close(made);
    return -1;
}

void Wire::cut() {
    for (const Connection& each : _connections) {
        close(each.client);
        close(each.server);
    }
    _connections.clear();
}

void Wire::poll() {
    for (int client; (client = accept(_listening, nullptr, nullptr)) >= 0;) {
        Connection connection{client, connectTo(_server), next()};
        // With nothing left to pass, pass() returns false at once and the client is closed within
        // this same poll.
        if (connection.server < 0) connection.left = {0, 0};
        _connections.push_back(connection);
    }
    std::erase_if(_connections, [](Connection& each) {
        if (pass(each.client, each.server, each.left.there) && pass(each.server, each.client, each.left.back))
            return false;
        close(each.client);
        close(each.server);
        return true;
    });
}

// Whether the wire is still whole.
bool Wire::pass(int from, int to, int64_t& left) {
    char bytes[1 << 16];
    while (left > 0) {
        ssize_t size = recv(from, bytes, sizeof bytes, MSG_DONTWAIT);
        // Zero means the peer has closed; EAGAIN means that nothing has arrived yet.
        if (size <= 0) return size < 0 && errno == EAGAIN;
        // Bytes beyond the limit are dropped: with 100 left and 300 received, 100 are sent and the
        // connection then breaks.
        auto passing = static_cast<size_t>(std::min<int64_t>(size, left));
        left -= static_cast<int64_t>(passing);
        if (send(to, bytes, passing, MSG_NOSIGNAL) < 0) return false;
    }
    return false;
}

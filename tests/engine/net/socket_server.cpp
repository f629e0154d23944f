#include "socket_server.hpp"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

std::string SocketServer::Client::hear() const {
    std::string bytes(64 << 10, '\0');
    ssize_t got = recv(_socket, bytes.data(), bytes.size(), 0);
    bytes.resize(got > 0 ? static_cast<size_t>(got) : 0);
    return bytes;
}

void SocketServer::Client::say(std::string bytes) const {
    while (!bytes.empty()) {
        ssize_t sent = send(_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (sent <= 0) return;
        bytes.erase(0, static_cast<size_t>(sent));
    }
}

void SocketServer::Client::waitForEnd() const {
    while (!hear().empty()) {
    }
}

SocketServer::SocketServer(std::function<void(const Client&)> serve) : _listening(socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof place;
    bind(_listening, reinterpret_cast<sockaddr*>(&place), size);
    listen(_listening, 8);
    getsockname(_listening, reinterpret_cast<sockaddr*>(&place), &size);
    _port = ntohs(place.sin_port);
    _thread = std::thread([this, serve = std::move(serve)] {
        for (int client; (client = accept(_listening, nullptr, nullptr)) >= 0; close(client)) serve(Client(client));
    });
}

SocketServer::~SocketServer() {
    shutdown(_listening, SHUT_RDWR);
    _thread.join();
    close(_listening);
}

std::string SocketServer::address(std::string_view scheme) const {
    return std::string(scheme) + "://127.0.0.1:" + std::to_string(_port);
}

#pragma once

#include <string>

#include "socket_server.hpp"

// A server with a certificate that it signed itself, for this device's address.
class SecureServer {
public:
    SecureServer();
    ~SecureServer();

    std::string address(std::string_view scheme) const { return _server->address(scheme); }
    std::string certificate() const;                     // as a file of authorities has it
    const std::string& heard() const { return _heard; }  // once the other side has had an answer

private:
    void serve(const SocketServer::Client& client);

    struct ssl_ctx_st* _context;
    std::string _heard;
    std::unique_ptr<SocketServer> _server;
};

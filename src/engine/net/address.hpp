#pragma once

#include <optional>
#include <string>
#include <string_view>

// A network address, read strictly: what is ambiguous is no address, so that this check and the library that connects
// never read the same text differently.
struct NetAddress {
    std::string scheme, host, port, path;  // the host of an IPv6 address is without brackets; the path has the query

    static std::optional<NetAddress> read(std::string_view text);

    bool secure() const { return scheme == "https" || scheme == "wss"; }
    bool loopback() const;
};

// Why an address must not be connected to, or empty: unencrypted connections only go to this same device.
std::string refusal(const std::optional<NetAddress>& address);

/*
 * Splits an address into scheme, host, port and path and gives up at the first part that does not
 * fit. read() checks the characters, then the scheme, the host and the port; refusal() turns its
 * result into a reason, which is empty when the connection may be made. Only a missing port and a
 * missing leading slash are filled in. Upper-case schemes and user names before an "@" are
 * refused.
 */
#include "engine/net/address.hpp"

#include <algorithm>

namespace {
bool digit(char c) {
    return c >= '0' && c <= '9';
}
bool hostCharacter(char c) {
    return digit(c) || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '-' || c == '.' || c == '_';
}
bool numberUpTo(std::string_view text, int limit) {
    // Five digits at most, so the number cannot overflow: "65536" gets past this line and fails at
    // the limit of 65535.
    if (text.empty() || text.size() > 5 || !std::all_of(text.begin(), text.end(), digit)) return false;
    int number = 0;
    for (char c : text) number = number * 10 + (c - '0');
    return number <= limit;
}

// Four plain numbers, the first 127.
bool loopbackNumber(std::string_view host) {
    if (!host.starts_with("127.")) return false;
    for (int parts = 1;; ++parts) {
        size_t dot = host.find('.');
        std::string_view part = host.substr(0, dot);
        if (!numberUpTo(part, 255) || (part.size() > 1 && part[0] == '0')) return false;
        if (dot == std::string_view::npos) return parts == 4;
        host.remove_prefix(dot + 1);
    }
}
}  // namespace

std::optional<NetAddress> NetAddress::read(std::string_view text) {
    if (text.size() > 8000) return {};
    // Spaces, control characters and everything beyond ASCII are out, and so is the backslash,
    // which some readers treat as a slash.
    for (unsigned char c : text)
        if (c <= 32 || c >= 127 || c == '\\') return {};

    NetAddress address;
    size_t colon = text.find("://");
    if (colon == std::string_view::npos) return {};
    address.scheme = text.substr(0, colon);
    if (address.scheme != "http" && address.scheme != "https" && address.scheme != "ws" && address.scheme != "wss")
        return {};
    text.remove_prefix(colon + 3);

    size_t end = std::min(text.find_first_of("/?#"), text.size());
    std::string_view place = text.substr(0, end);
    std::string_view path = text.substr(end, text.find('#') - end);
    address.path = path.starts_with('/') ? std::string(path) : "/" + std::string(path);

    if (place.starts_with('[')) {
        size_t close = place.find(']');
        if (close == std::string_view::npos) return {};
        address.host = place.substr(1, close - 1);
        if (address.host.find_first_not_of("0123456789abcdefABCDEF:.") != std::string::npos) return {};
        place.remove_prefix(close + 1);
    } else {
        size_t length = std::min(place.find(':'), place.size());
        address.host = place.substr(0, length);
        if (!std::all_of(address.host.begin(), address.host.end(), hostCharacter)) return {};
        place.remove_prefix(length);
    }
    if (address.host.empty()) return {};
    if (place.empty()) {
        address.port = address.secure() ? "443" : "80";
    } else {
        // A colon with nothing after it leaves an empty port, which numberUpTo() refuses. After a
        // bracketed host, anything but a colon fails here too.
        address.port = place.substr(1);
        if (place[0] != ':' || !numberUpTo(address.port, 65535)) return {};
    }
    return address;
}

bool NetAddress::loopback() const {
    return host == "localhost" || host == "::1" || loopbackNumber(host);
}

std::string refusal(const std::optional<NetAddress>& address) {
    if (!address) return "not a network address";
    if (!address->secure() && !address->loopback()) return "an unencrypted connection to another machine";
    return {};
}

#pragma once

#include <optional>

#include "base/value/value.hpp"

// Who may vouch for a player. The server knows them by these names.
enum class AuthenticationPlatform { Facebook, GameCenter, GooglePlayGameServices, Apple, DeviceID, Tamberlane };
std::string_view nameOf(AuthenticationPlatform platform);

// What the server said to a sign-in: who plays, and where each of the device's accounts leads.
class PublishingSession {
public:
    enum class ConnectedState { NotConnected, Connected, CrossConnected };  // the last: to another player

    explicit PublishingSession(const Map& reply);

    const Text& userId() const { return _userId; }
    const Text& auth() const { return _auth; }

    ConnectedState getConnectionState(AuthenticationPlatform platform) const;
    bool isDeleted(AuthenticationPlatform platform) const;  // whoever the account has opened here before
    int connections() const;
    // None when the server has not named the platform.
    std::optional<Text> getForeignId(AuthenticationPlatform platform) const;
    std::optional<Text> getForeignAuth(AuthenticationPlatform platform) const;

    // What the server had paid him last as his game was killed, or cut off for good: tokens of an expression.
    List unseenPayout() const;

    // For those who help players: the reply without its secrets, as Base64 of its JSON.
    std::string supportInfo() const;

private:
    const Map* entry(AuthenticationPlatform platform) const;
    std::optional<Text> said(AuthenticationPlatform platform, std::string_view key) const;

    Map _data;
    Text _userId, _auth;
};

#pragma once

#include "framework/core/ticking_timer.hpp"
#include "framework/links/deep_link_manager.hpp"

// What links and notifications can do in this game: open one of the dialogs that the server allows, redeem a bonus
// code, show the player's profile, and a few more. Of several in one link the first in its list is done, and later what
// else brings him something. Who is in a round, led by a tutorial or between two screens is not torn out of it: what
// comes then is done afterwards, one after the other.
class DeepLinkBingo : public DeepLinkManager {
    REGISTERED_CLASS
protected:
    void onStarted() override;
    void onRunParameters(const Map& parameters) override;
    void onRecievedParameters(const Map& parameters) override;

private:
    using Command = void (DeepLinkBingo::*)(const Value& value);
    using NamedCommand = std::pair<const char*, Command>;
    using Waiting = std::pair<NamedCommand, Text>;    // with its value
    static const std::vector<NamedCommand> commands;  // by the name in the link

    void follow(const NamedCommand& command, const Value& value);
    void followLater(const NamedCommand& command, const Value& value);
    void followNext();
    bool waits(const NamedCommand& command, const Value& value) const;

    void modalOpen(const Value& prefabKey);
    void pushPrompt(const Value& value);
    void bonusCode(const Value& code);
    void emailOptIn(const Value& value);
    void customizationReward(const Value& customizationId);
    void viewProfile(const Value& tabId);
    void invitation(const Value& host);

    std::vector<Waiting> _waiting;
    TickingTimer _later;
};

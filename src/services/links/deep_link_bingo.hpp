#pragma once

#include "framework/links/deep_link_manager.hpp"

// What links can do in this game: open one of the dialogs that the server allows, redeem a bonus code, show the
// player's profile, and a few more. Of several in one link the first in its list is done.
class DeepLinkBingo : public DeepLinkManager {
    REGISTERED_CLASS
protected:
    void onRunParameters(const Map& parameters) override;
    void onRecievedParameters(const Map& parameters) override;

private:
    using Command = void (DeepLinkBingo::*)(const Value& value);
    static const std::vector<std::pair<const char*, Command>> commands;  // by the name in the link

    void modalOpen(const Value& prefabKey);
    void pushPrompt(const Value& value);
    void bonusCode(const Value& code);
    void emailOptIn(const Value& value);
    void customizationReward(const Value& customizationId);
    void viewProfile(const Value& tabId);
};

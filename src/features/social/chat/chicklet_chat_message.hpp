#pragma once

#include "engine/input/pointer_handler.hpp"
#include "framework/lists/mono_chicklet.hpp"
#include "net/realtime/chat_room.hpp"

class Image;
class Label;

// One line of a chat room: when, who and what. The name leads to its player's profile. Whatever a player wrote shows as
// he wrote it; only what the server says of him becomes a badge.
class ChickletChatMessage : public MonoChicklet {
    REGISTERED_CLASS
public:
    virtual void setData(const SocketManager::Quote& quote);
    void setMessage(const Text& text);
    static bool flagPositionCheck(const SocketManager::Quote& quote, int position);

protected:
    // Authored.
    Ref<Label> _textMessage;
    Ref<Image> _plate;
    Colour _plateColour, _ownPlateColour;
};

// An invitation to everybody: a club has a free chair. It hides while the player wants none, or is
// too new for clubs.
class ChickletChatClubInvite : public ChickletChatMessage {
    REGISTERED_CLASS
public:
    void setData(const SocketManager::Quote& quote) override;
    void tapClub();  // takes the chair

private:
    int32_t _club = 0;
    Text _clubName;
};

// Stands on a line's label: a tap on a name in it opens that player's profile, and the chat comes back when it closes.
class ChatLinkListener : public PointerHandler {
    REGISTERED_CLASS
public:
    void onPress(const PointerEvent& event) override;
    void onRelease(const PointerEvent&) override;
    void onClick(const PointerEvent& event) override;

private:
    Label& label() const;
};

#pragma once

#include "engine/scene/component.hpp"

class MonoModal;

// On the bingo screen: opens the dialog that is the room when the round knows which one it is played in. The round's
// parts build themselves when the room has been laid out.
class BingoHallInvoker : public Component {
    REGISTERED_CLASS
public:
    Event<MonoModal&> onRoomCreated;
    MonoModal* roomModal() const { return _roomModal.get(); }

    enum class Round { Usual, Tutorial };  // the latter has a room of its own, unless a setting says no
    void createBingoRoom(const Text& prefabKey, Round round = Round::Usual);

private:
    void handleRoomCreated(MonoModal& room);

    Ref<MonoModal> _roomModal;
};

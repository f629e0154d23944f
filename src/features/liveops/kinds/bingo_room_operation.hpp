#pragma once

#include "features/liveops/core/live_operation.hpp"

class BingoRoomSettings;

// Base of the live operations that are played in bingo rooms: it holds the settings of each of its rooms, and tells
// what the cards there drop. The calendar cannot name it.
class LiveOperationBingoRoom : public LiveOperation {
    REGISTERED_CLASS
public:
    const std::vector<std::shared_ptr<BingoRoomSettings>>& bingoRoomSettings() const { return _bingoRoomSettings; }

    virtual void preload() {}
    // Both are empty for a room that is not one of its own.
    virtual Text getBingoRoomIcon(int32_t /*roomId*/) const { return {}; }
    virtual Text getBingoRoomMaxItems(int32_t /*roomId*/) const { return {}; }

protected:
    // "[-1]" for all rooms, a list of ids, or a map from id to what is different in that room.
    void createBingoRoomSettings(std::string_view rooms);

private:
    void addRoom(int32_t id, const Value& overrides = {});

    std::vector<std::shared_ptr<BingoRoomSettings>> _bingoRoomSettings;
};

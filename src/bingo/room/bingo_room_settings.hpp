#pragma once

#include <optional>

#include "base/life/ref.hpp"
#include "data/types/type_row.hpp"

class BingoRoomSettings;
class LiveOperation;
class LiveOperationBingoRoom;

using BingoRoomSettingsPtr = std::shared_ptr<BingoRoomSettings>;

// The rows that make up one bingo room, and what follows from them: multipliers, the most it pays, its icon. Whoever
// offers a room makes these, and hands them to BingoPrepare; in the round BingoInformation has them. A row that the
// tables lack is none.
class BingoRoomSettings {
public:
    explicit BingoRoomSettings(int32_t id);  // without media
    // `dict` is what a live operation says about the room, or none.
    BingoRoomSettings(int32_t id, const Value& dict, Ref<LiveOperation> liveop = {});

    const TypeRowPtr& bingoRoomType() const { return _bingoRoom; }
    const TypeRowPtr& bingoRoomGroup() const { return _bingoRoomGroup; }
    const TypeRowPtr& bingoRoomMedia() const { return _bingoRoomMedia; }
    const TypeRowPtr& bingoRoomRules() const { return _bingoRoomRules; }
    const TypeRowPtr& bingoRoomScoring() const { return _bingoRoomScoring; }
    int32_t id() const { return _bingoRoom ? _bingoRoom->id() : 0; }
    int32_t boostLevel() const { return _bingoRoom ? _bingoRoom->getInt("card_boost_level") : 0; }  // its light

    int32_t rule(std::string_view column) const { return _bingoRoomRules ? _bingoRoomRules->getInt(column) : 0; }

    // The row of "prefabs" whose dialog is the room, and that row's "data": "card_path" and the like.
    const TypeRowPtr& prefabsTypeRow() const { return _prefabsTypeRow; }
    void setPrefabsTypeRow(TypeRowPtr row);
    const Map& prefabData() const { return _prefabData; }
    bool overrideTutorial = false;  // also the tutorial's round is played in that dialog
    int32_t itemGenerationRow = 0;

    Ref<LiveOperation> liveOp;
    const Value& data() const { return _data; }
    const std::vector<Text>& rollCallMask() const { return _rollCallMask; }

    float getMultiplier() const;
    int32_t getCapsuleAmountMultiplier() const;
    float getXpMultiplier() const;
    int32_t getMaxClubBalls() const;

    Text getMaxRewards() const;  // the most items of a round, to be shown; or empty
    LiveOperationBingoRoom* getMaxRewardsEvent() const;
    Text getItem() const;  // their icon
    std::optional<List> getRewardRange() const;
    Text getIcon(int32_t cardCount) const;  // from "icons" of the operation's data

private:
    TypeRowPtr _bingoRoom, _bingoRoomMedia, _bingoRoomRules, _bingoRoomScoring, _bingoRoomGroup, _prefabsTypeRow;
    Map _prefabData;
    std::vector<Text> _rollCallMask;
    Value _data;
};

#include "bingo/room/bingo_room_settings.hpp"

#include "base/log/log.hpp"
#include "base/value/convert.hpp"
#include "bingo/caller/ball.hpp"
#include "bingo/room/round_settings.hpp"
#include "common/base/conversions.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/liveops/kinds/bingo_room_operation.hpp"

namespace {
TypeRowPtr needRoomRow(const char* table, int32_t id) {
    TypeRowPtr row = TypeSelect::Select(table, id);
    if (!row) Log::error(std::string("\"") + table + "\" has no row " + std::to_string(id));
    return row;
}

// Of those that pay in this room, the one that ends first.
LiveOperationBingoRoom* operationPayingIn(int32_t room) {
    LiveOperationBingoRoom* first = nullptr;
    for (auto* operation : LiveOps::ActiveItems<LiveOperationBingoRoom>())
        if (!operation->getBingoRoomMaxItems(room).empty() && (!first || operation->endTime() < first->endTime()))
            first = operation;
    return first;
}
}  // namespace

BingoRoomSettings::BingoRoomSettings(int32_t id) : _bingoRoom(needRoomRow("bingo_rooms", id)) {
    if (!_bingoRoom) return;
    _bingoRoomGroup = needRoomRow("bingo_room_groups", _bingoRoom->getInt("group_id"));
    _bingoRoomRules = needRoomRow("bingo_room_rules", _bingoRoom->getInt("room_rules_id"));
    _bingoRoomScoring = needRoomRow("bingo_room_scoring", _bingoRoom->getInt("scoring_id"));
}

BingoRoomSettings::BingoRoomSettings(int32_t id, const Value& dict, Ref<LiveOperation> liveop) : BingoRoomSettings(id) {
    _data = dict;
    liveOp = std::move(liveop);
    if (const List* mask = dict["roll_call_mask"].ifList())
        for (const Value& each : *mask) _rollCallMask.push_back(Convert::text(each));
    if (!_bingoRoom) return;

    const Value& own = dict["bingo_room_media"];
    _bingoRoomMedia = TypeSelect::Select("bingo_room_media",
                                         own.none() ? _bingoRoom->getInt("room_media_id") : Helpers::ToInt32(own));
    if (!_bingoRoomMedia && _bingoRoomGroup)
        _bingoRoomMedia = needRoomRow("bingo_room_media", _bingoRoomGroup->getInt("default_media"));
}

void BingoRoomSettings::setPrefabsTypeRow(TypeRowPtr row) {
    _prefabData = row && row->hasColumn("data") ? row->getJsonDictionary("data").value_or(Map()) : Map();
    _prefabsTypeRow = std::move(row);
}

float BingoRoomSettings::getMultiplier() const {
    bool counts = _bingoRoomRules && Helpers::settingBool("reward_multiplier_active", false);
    return counts ? _bingoRoomRules->get<float>("overall_multiplier") : 1;
}

int32_t BingoRoomSettings::getCapsuleAmountMultiplier() const {
    return _bingoRoomRules ? rule("capsule_multiplier") : 1;
}

float BingoRoomSettings::getXpMultiplier() const {
    if (!_bingoRoomRules) return 1;
    return _bingoRoomRules->get<float>("player_xp_multiplier") *
           _bingoRoomRules->get<float>("player_xp_multiplier_base");
}

int32_t BingoRoomSettings::getMaxClubBalls() const {
    if (!_bingoRoomRules) return 0;
    std::vector<int32_t> rates = bingo::numbersOf(*_bingoRoomRules, "club_ball_rates");
    return rates.size() > 1 ? rates[1] : 0;
}

Text BingoRoomSettings::getMaxRewards() const {
    int32_t items = _bingoRoomGroup ? _bingoRoomGroup->getInt("item_generation") : 0;
    if (TypeRowPtr generation = items > 0 ? TypeSelect::Select("lo_item_generation", items) : nullptr) {
        Value rooms = generation->getJson("bingo_rooms");
        for (const std::string& key : {std::to_string(id()), std::string("-1")})
            if (!rooms[key].none()) return Convert::text(rooms[key]["items_max"]);
    }
    if (!LiveOps::Unlocked()) return {};
    if (!_data["reward_max"].none()) return Convert::text(_data["reward_max"]);
    LiveOperationBingoRoom* operation = getMaxRewardsEvent();
    return operation ? operation->getBingoRoomMaxItems(id()) : Text();
}

LiveOperationBingoRoom* BingoRoomSettings::getMaxRewardsEvent() const {
    return LiveOps::Unlocked() ? operationPayingIn(id()) : nullptr;
}

Text BingoRoomSettings::getItem() const {
    if (!_data["icon"].none()) return Convert::text(_data["icon"]);
    LiveOperationBingoRoom* operation = operationPayingIn(id());
    return operation ? operation->getBingoRoomIcon(id()) : Text();
}

std::optional<List> BingoRoomSettings::getRewardRange() const {
    const List* range = _data["reward_range"].ifList();
    return range ? std::optional(*range) : std::nullopt;
}

Text BingoRoomSettings::getIcon(int32_t cardCount) const {
    constexpr const char* keys[] = {"card_one", "card_two", "card_three", "card_four"};
    if (cardCount < 1 || cardCount > bingo::mostCards) cardCount = bingo::mostCards;
    return Convert::text(_data["icons"][keys[cardCount - 1]]);
}

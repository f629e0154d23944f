#include "features/liveops/kinds/bingo_room_operation.hpp"

#include "base/value/contents.hpp"
#include "base/value/json.hpp"
#include "bingo/room/bingo_room_settings.hpp"
#include "common/base/conversions.hpp"
#include "data/types/type_select.hpp"

const ClassInfo LiveOperationBingoRoom::info("LiveOperationBingoRoom", &LiveOperation::info, nullptr);

namespace {
Map withOwnLook(int32_t roomId, const Value& overrides) {
    Map all = mapIn(overrides).copy();
    TypeRowPtr room = TypeSelect::Select("bingo_rooms", roomId);
    if (!room || !room->hasColumn("display_content")) return all;
    for (auto& [key, value] : room->getJsonDictionary("display_content").value_or(Map()))
        if (!all.has(key)) all.set(key, value);
    return all;
}
}  // namespace

void LiveOperationBingoRoom::createBingoRoomSettings(std::string_view rooms) {
    Value named = Json::read(rooms);
    if (rooms == "[-1]") {
        for (TypeRow& room : TypeSelect::Select("bingo_rooms")) addRoom(room.id());
    } else if (named.ifList()) {
        for (int32_t id : Helpers::ConvertToIntList(*named.ifList()))
            if (id >= 1) addRoom(id);
    } else if (named.ifMap()) {
        for (auto& [key, overrides] : *named.ifMap()) {
            int32_t id = Helpers::ToInt32(key);
            addRoom(id, withOwnLook(id, overrides));
        }
    }
}

void LiveOperationBingoRoom::addRoom(int32_t id, const Value& overrides) {
    _bingoRoomSettings.push_back(std::make_shared<BingoRoomSettings>(id, overrides, Ref<LiveOperation>(this)));
}

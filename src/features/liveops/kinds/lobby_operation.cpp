#include "features/liveops/kinds/lobby_operation.hpp"

#include "common/base/conversions.hpp"
#include "data/types/type_select.hpp"

const ClassInfo LobbyLiveOperation::info("LobbyLiveOperation", &LiveOperation::info, makes<LobbyLiveOperation>());

void LobbyLiveOperation::init(ScheduledItem& item, Registry& registry) {
    LiveOperation::init(item, registry);
    _lobbyVariant = typeRow("lobby_variants");
    if (_lobbyVariant) _pregame = _lobbyVariant->getString("pregame_prefab");
    _opId = Helpers::ToInt32(data()["liveOpId"]);
}

Text LobbyLiveOperation::named(std::string_view column) const {
    return _lobbyVariant && _lobbyVariant->hasColumn(column) ? _lobbyVariant->getString(column) : Text();
}

void LobbyLiveOperation::create(int32_t lobbyVariant) {
    _lobbyVariant = TypeSelect::Select("lobby_variants", lobbyVariant);
}

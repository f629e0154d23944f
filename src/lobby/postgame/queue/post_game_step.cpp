#include "lobby/postgame/queue/post_game_step.hpp"

#include "base/log/log.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/room/bingo_information.hpp"
#include "common/base/conversions.hpp"
#include "common/localization/string_localized.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/live/row_set.hpp"
#include "data/user/user.hpp"
#include "framework/screens/context.hpp"
#include "lobby/postgame/queue/modal_post_game_step.hpp"

PostGameStep::PostGameStep(PostGameQueue& queue, Value req, Map data)
    : _data(std::move(data)),
      _postGameQueue(queue),
      _bingoGameEndResult(std::move(req)),
      _activeCards(Context::Get<ActiveCards>()) {}

bool PostGameStep::hidden() const {
    return _data.has("hidden") && Helpers::ToInt32(_data["hidden"]) == 1;
}

void PostGameStep::skipStep(Action completeCallback) {
    _skipped = true;
    if (auto* dialog = dynamic_cast<ModalPostGameStep*>(_modal.get())) return dialog->doSkip(completeCallback);
    if (_modal) _modal->close();
    completeCallback();
}

void PostGameStep::show(Action callback) {
    _skipped = false;
    run(std::move(callback));
}

Text PostGameStep::unseen() const {
    return _skipped ? StringLocalized("button_show_me").value() : Text();
}

const BingoRoomSettings* PostGameStep::room() {
    auto* round = Context::Get<BingoInformation>();
    return round ? round->bingoRoomSettings().get() : nullptr;
}

bool PostGameStep::firstRiggedGame() {
    return Helpers::settingInt(Constants::Settings::FTUERiggedProgression) == 1 &&
           Game::Me()->getRowSet("stats")->getOrCreate("games_played")->getInt("c") == 1;
}

bool PostGameStep::exists(const Text& prefabKey) {
    if (Helpers::GetPrefabRow(prefabKey)) return true;
    Log::missing("dialog after a round", prefabKey.string());
    return false;
}

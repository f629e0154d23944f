#include "lobby/postgame/steps/post_game_step_summary.hpp"

#include "base/life/callback.hpp"
#include "base/log/log.hpp"
#include "base/value/convert.hpp"
#include "bingo/room/bingo_room_settings.hpp"
#include "common/base/conversions.hpp"
#include "common/game/session.hpp"
#include "common/platform/navigation.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_row.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"
#include "lobby/postgame/queue/modal_post_game_step.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "lobby/postgame/summary/modal_post_game_summary2.hpp"
#include "services/ads/places/ad_placement.hpp"

namespace {
Text mediaText(const BingoRoomSettings* room, std::string_view column) {
    const TypeRow* media = room ? room->bingoRoomMedia().get() : nullptr;
    return media && media->hasColumn(column) ? media->getString(column) : Text();
}

AdPlacement* availableInterstitial() {
    constexpr int32_t beforeARound = 15;
    if (Helpers::settingInt(Constants::Settings::AdInterstitialControlId) != 1 || !AdPlayer::IsReady()) return nullptr;
    Helpers::Log("Postgame trying to show interstitial");
    if (AdPlayer::IsAdPlacementAvaliable(beforeARound)) return AdPlayer::GetPlacement(beforeARound);
    Helpers::Log("Postgame Ad Placement not available");
    return nullptr;
}
}  // namespace

void PostGameStepSummary::run(Action callback) {
    Action nextRound = whileAlive(this, [this, callback] {
        _unlocks.play(UnlockTutorials::usual(), whileAlive(this, [this, callback] { openPregame(callback); }));
    });
    Action goOn = once(whileAlive(this, [this, nextRound] { _postGameQueue.leadAway(nextRound); }));
    if (firstRiggedGame() || Helpers::ToInt32(_bingoGameEndResult["player_xp"]) < 1) return goOn();
    Text key = mediaText(room(), "summary_prefab");
    Action tell = whileAlive(this, [=, this] {
        open<ModalPostGameSummary2>(key.empty() ? "modal_postgame_summary" : key, goOn,
                                    [this, goOn](ModalPostGameSummary2& summary) {
                                        summary.initPostGameQueue(_postGameQueue);
                                        summary.postGameSetUp(_bingoGameEndResult, goOn);
                                    });
    });
    // Else he would read of less than he is paid.
    for (PostGameStep* step : _postGameQueue.listed()) tell = whileAlive(step, [=] { step->whenSettled(tell); });
    tell();
}

void PostGameStepSummary::openPregame(const Action& callback) {
    AdPlacement* film = availableInterstitial();
    if (!film) return goToPregame(callback);
    Helpers::Log("Postgame Ad Placement calling play");
    film->play(whileAlive(this, [this, callback](AdPlayer::ViewResult result) {
        constexpr const char* names[] = {"Unwatched", "Watched", "Skipped", "Failed"};
        Helpers::Log(std::string("Post game step Ad Placement handleAfterAdView ") + names[static_cast<int>(result)]);
        goToPregame(callback);
    }));
}

// The dialogs that are made for after a round find the way to the lobby themselves; any other is led there.
void PostGameStepSummary::goToPregame(const Action& callback) {
    Text key = nextRoundKey();
    callback();
    open(key, Helpers::leave, [this](MonoModal& nextRound) {
        if (!dynamic_cast<ModalPostGameStep*>(&nextRound)) nextRound.onClose.add(this, Helpers::leave);
    });
}

Text PostGameStepSummary::nextRoundKey() const {
    Text key = room() ? Convert::text(room()->prefabData()["modal_play_again"]) : Text();
    return key.empty() || key == "0" ? Helpers::settingString("default_pregame_prefab", {}) : key;
}

Text PostGameStepSummaryProgression::nextRoundKey() const {
    Text playAgain = mediaText(room(), "play_again_prefab");
    if (playAgain.empty() || room()->bingoRoomMedia()->getZML("play_again_req")->canAfford())
        return mediaText(room(), "pre_game_prefab");
    return playAgain;
}

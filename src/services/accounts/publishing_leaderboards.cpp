/*
 * Reports the player's scores to the game network of the store, and opens that network's own
 * screen. Everything hangs on boardColumn: the column it names holds the board ids, and without
 * one nothing is reported.
 */
#include "services/accounts/publishing_leaderboards.hpp"

#include "base/life/world.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "engine/services/people/gaming.hpp"
#include "framework/root/start_up.hpp"

namespace {
PerWorld<bool> scoresSubmitted;

// Constructing this constant hands Submit to the start-up sequence.
const StartUp::Step leaderboardsStep(StartUp::Operation::SubmitLeaderBoards, PublishingLeaderboards::Submit);

// The column with this store's ids; none for a store without leaderboards.
const char* boardColumn() {
    if (Config::DistributionPlatform() == DistributionPlatform::GooglePlay) return "google_play";
    return Config::DistributionPlatform() == DistributionPlatform::AppleAppStore ? "game_center" : nullptr;
}
}  // namespace

void PublishingLeaderboards::Submit() {
    // The flag is set before the other tests, so a start that finds no column or no table also
    // counts as done.
    if (std::exchange(*scoresSubmitted, true) || !boardColumn() || !TypeSelect::Exists("leaderboards")) return;
    for (const TypeRowPtr& row : TypeSelect::Select("leaderboards")->rows()) {
        // A column that the table lacks reads as empty, and the row is then skipped below.
        auto text = [&row](const char* column) { return row->hasColumn(column) ? row->getString(column) : Text(); };
        // A rule of fewer than three characters, such as a bare pair of brackets, counts as none.
        if (text("object") != "user" || text("ml").view().size() < 3 || text(boardColumn()).empty()) continue;
        GamingService::reportScore(text(boardColumn()), static_cast<int64_t>(row->getZML("ml")->progress()));
    }
}

bool PublishingLeaderboards::HasNativeLeaderboard() {
    // Dev has no column but still says yes, so that the way to the leaderboard can be tried there;
    // showing it only writes a log line.
    return boardColumn() || Config::DistributionPlatform() == DistributionPlatform::Dev;
}

void PublishingLeaderboards::ShowNativeLeaderboard() {
    if (boardColumn()) return GamingService::showLeaderboards();
    if (HasNativeLeaderboard())
        Helpers::Log(
            "If you weren't in a dev environment, the Game Center or Goole Play leaderboard would be shown here");
}

#pragma once

class ServerRequest;

// What a developer's tools need of the dialog that shows a climb in the daily contest.
class IScoringDialog {
public:
    static constexpr const char* key = "modal_postgame_leaderboard";
    static void open(const ServerRequest& reply);  // to "DailyTournamentScoring"
    virtual ~IScoringDialog() = default;

    // Before it is shown: it plays all its parts, and closes.
    virtual void playAlone(const ServerRequest& reply) = 0;
};

#pragma once

#include "features/liveops/boards/widgets/shared_leaderboard.hpp"

class ServerRequest;

// The day's contest on two tabs: those near the player, and the leaders. It loads by itself, and again at midnight.
class SharedLeaderboardDailyTournament : public BoardWidget {
    REGISTERED_CLASS
public:
    void tapRank();
    void tapLeaders();

private:
    class StateLoading;
    class StateLoaded;
    void onStarted() override;
    bool fillTiers(const ServerRequest* reply);  // false when it lacks something
    void showChosenTab();

    // Authored.
    Ref<Object> _rankButtonActive, _leaderButtonActive, _rankButtonResting, _leaderButtonResting;

    Boards::Entries _rankDicts, _leadersDicts;
    int32_t _endTime = 0;
    bool _showsLeaders = false;
};

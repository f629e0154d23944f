#pragma once

#include "features/liveops/boards/rows/entrant_row.hpp"

class BoardList;
class SharedTab;

// Who has the most Salon points: this season, or ever. Each is a tournament, which is fetched when its tab is chosen.
class SharedDesignerPassLeaderboards : public MonoStateMachine {
    REGISTERED_CLASS
public:
    enum class SeasonsTournamentTypeName { Seasonal = 1, AllTime = 2 };

    void tapSeasonalLeaderboard() { determineLeaderboard(SeasonsTournamentTypeName::Seasonal); }
    void tapAllTimeLeaderboard() { determineLeaderboard(SeasonsTournamentTypeName::AllTime); }
    void determineLeaderboard(SeasonsTournamentTypeName kind);

private:
    class StateLoading;
    class StateLeaderboard;

    void onStarted() override;
    void onEnabled() override;

    // Authored.
    std::vector<Ref<SharedTab>> _tabs;  // the season's first
    Ref<BoardList> _trayFrames;
    Ref<Object> _nobody;  // in the place of an empty list

    bool _tabsSetup = false;
    SeasonsTournamentTypeName _chosen = SeasonsTournamentTypeName::Seasonal;  // also when he comes back to the page
};

// One line of those boards, and of the season's boards of style points, where it may also be a club.
class ChickletDesignerPassLeaderboard : public EntrantRow {
    REGISTERED_CLASS
public:
    using EntrantRow::initData;
    void initData(const Map& leader) override;
};

#pragma once

#include <map>

#include "features/liveops/boards/widgets/shared_leaderboard.hpp"
#include "sync/tournaments/tournament_sync.hpp"

class TabControl;

// A leaderboard with tabs: the running operation's, or in its place why there is none; and of another tournament
// everybody, and the player's friends. Each board is fetched when its tab is first chosen.
class SharedLeaderboardTabbed : public SharedLeaderboard {
    REGISTERED_CLASS
public:
    // Only the first call counts. Without a type, 0, there is only the first tab.
    void init(Operations ops, int32_t tournamentTypeId, bool getPromotions);
    void setTab(int32_t tabId);
    void updateLimit(int32_t limit);  // of rows, beside the player's own; -1: all. A smaller one takes none away
    void enableSpinLoader();          // the tabs rest meanwhile
    void disableSpinLoader();

    // "tournament" with a boxed TournamentPtr; or "liveOp" with a boxed pointer to the operation, or with none.
    Event<const Text&, const Value&> OnTabChanged;

private:
    class StateLoading;
    class StateLoaded;
    struct Leaderboard {
        enum class LeaderboardType { Room, Leaders, Friends };
        LeaderboardType type;
        TournamentSync::TournamentPtr tournament;
        std::optional<Boards::Entries> data = {};
    };

    void load() override;
    void setupTabs();
    void filltray();
    void gotInfo(int32_t tabId, const ServerRequest& reply);
    void createChicklets();

    // Authored.
    Ref<TabControl> _tabControl;
    Ref<Object> _bottom;  // only on an operation's tab
    Ref<Object> _tabLoader;
    Ref<Label> _noClub;
    int32_t _chickletLimit = 10;

    TournamentSync::TournamentPtr _tournament;
    std::map<int32_t, Leaderboard> _leaderboards;
    int32_t _currentTabId = 0;
    bool _init = false, _getPromotions = false;
};

#pragma once

#include "features/liveops/core/live_operation.hpp"
#include "sync/tournaments/tournament_sync.hpp"

// The live operation behind a leaderboard: a tournament of the server runs as long as it does. It has the player, or
// his club, join that tournament as soon as he may, which is its reset. Widgets ask it for the standings; they are
// ready when it `hasReset`, and else wait for `onReady`.
class RoomLeaderboardLiveOperation : public LiveOperation {
    REGISTERED_CLASS
public:
    static constexpr int32_t lateStart = 65;  // seconds that the server is given to open the tournament

    void init(ScheduledItem& item, Registry& registry) override;
    void changePlayer() override;
    bool active() const override;
    bool preview() const override;

    int32_t tournamentId() const { return _tournamentId; }
    const TournamentSync::TournamentPtr& tournament() const { return _tournament; }  // none until it was found
    const TypeRowPtr& tournamentType() const { return _tournamentType; }
    const TypeRowPtr& loRoomLeaderboard() const { return _loRoomLeaderboard; }  // or none
    bool isAlliance() const { return _objType == "alliance"; }
    bool isAllianceReady() const;

    // Groups of "tiered_rewards": his league's, else the tournament's.
    int32_t rewardId() const { return _rewardId; }
    int32_t rewardIdMembers() const { return _rewardIdMembers; }
    TypeRowPtr league() const;  // none before he has joined, and where there are no leagues
    Text leagueSprite() const;

    void setupTournament();  // finds and joins it
    void tournamentInfo(ServerRequest::Callback callback, bool getFriends, bool getGlobal);

protected:
    void setReset() override;
    void ready(const ServerRequest* request) override;

private:
    void whenAllowed(Action step);
    void startLeaderboard();
    bool tryAgainSoon();
    void followClub();
    void joinTournament();

    int32_t _rewardId = 0, _rewardIdMembers = 0, _tournamentId = 0, _attempts = 0;
    TournamentSync::TournamentPtr _tournament;
    TypeRowPtr _loRoomLeaderboard, _tournamentType;
    TabulonMLPtr _joinReq;  // while it is watched
    ScopedConnection _allianceListener;
};

#pragma once

#include "data/types/type_row.hpp"
#include "framework/states/mono_state_machine.hpp"
#include "net/pipeline/server_request.hpp"

// The tournaments that the server lists for the player, with his joins. They belong to the world and stay fresh for a
// minute, or until one of them ends; a screen that carries this refreshes them as it opens. Each sync makes all
// tournaments anew: whoever keeps one keeps an old one.
class TournamentSync : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class Join;
    class Tournament;
    using TournamentPtr = std::shared_ptr<Tournament>;

    static void BootStrap(Action done) { SyncTournaments(std::move(done)); }
    // All who ask meanwhile share one request. They are called back also when it fails; what was known then stays,
    // unless it was another player's.
    static void SyncTournaments(Action callback = {});

    static TournamentPtr FindCurrentTournamentWithId(int32_t id);
    static TournamentPtr FindCurrentTournamentByType(int32_t typeId);
    // None in place of an empty list.
    static std::optional<std::vector<TournamentPtr>> FindCurrentTournamentsByType(int32_t typeId);
    static std::optional<std::vector<TournamentPtr>> GetJoinedTournaments();  // whose "ended_time" is -1
    static TypeRowPtr FindLeague(int32_t typeId, int32_t league);             // of "tournament_leagues", or none

private:
    void onCreated() override;
    static void GotData(const ServerRequest& reply);
    static void ProcessServerData();
};

class TournamentSync::Join {
public:
    Join(Value dictionary, int32_t tournamentType);

    float score() const;
    const Value& objectData() const { return _objectData; }  // a map or none
    Text joinObjectId() const;                               // the player's, or the club's
    int32_t tournamentId() const;
    int32_t league() const;
    int32_t room() const;
    TypeRowPtr leagueType() const;

private:
    Value _dictionary, _objectData;
    int32_t _tournamentType;
};

class TournamentSync::Tournament : public std::enable_shared_from_this<Tournament> {
public:
    explicit Tournament(Value dictionary);
    Event<Tournament&> onJoinUpdated;

    const Value& dictionary() const { return _dictionary; }
    const TypeRowPtr& type() const { return _type; }
    int32_t id() const { return number("id"); }
    int32_t startTime() const { return number("start_time"); }
    int32_t endTime() const { return number("end_time"); }
    int32_t createdTime() const { return number("created_time"); }
    int32_t paidTime() const { return number("paid_time"); }
    int32_t startedTime() const { return number("started_time"); }
    int32_t endedTime() const { return number("ended_time"); }
    bool isRunning() const { return startedTime() >= 1 && endedTime() == 0; }

    const std::optional<Join>& join() const { return _join; }
    bool hasJoin();  // drops a join of a club that is not the player's
    void setJoin(std::optional<Join> join) { _join = std::move(join); }
    void joinTournament(ServerRequest::Callback callback);  // only the last caller is called, and only when he is in

    // From the last good reply while that is young and he has won no more points, whatever it was asked for. Only the
    // last caller is called.
    void tournamentInfo(ServerRequest::Callback callback, bool getFriends, bool getGlobalLeaders, bool getPromotions,
                        int32_t limit);
    void getInfo(ServerRequest::Callback callback, bool getFriends, bool getGlobalLeaders, bool getPromotions,
                 int32_t limit) const;
    void forgetInfo() { _cachedInfo.reset(); }  // the standings have changed
    const List& leaders() const { return _leaders; }

private:
    friend class TournamentSync;
    int32_t number(std::string_view key) const;
    int32_t typeId() const { return number("type"); }
    int64_t pointsInHand() const;

    Value _dictionary;
    std::optional<Join> _join;
    TypeRowPtr _type;
    List _leaders;
    ServerRequest::Callback _infoCallback, _joinCallback;
    int32_t _cacheTime, _cacheLastTime = 0;
    int64_t _cachedPoints = 0;
    std::shared_ptr<const ServerRequest> _cachedInfo;
};

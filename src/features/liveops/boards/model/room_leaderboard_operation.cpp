#include "features/liveops/boards/model/room_leaderboard_operation.hpp"

#include "common/base/conversions.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"
#include "net/pipeline/server_time.hpp"

const ClassInfo RoomLeaderboardLiveOperation::info("RoomLeaderboardLiveOperation", &LiveOperation::info,
                                                   makes<RoomLeaderboardLiveOperation>());

void RoomLeaderboardLiveOperation::init(ScheduledItem& item, Registry& registry) {
    LiveOperation::init(item, registry);
    _tournamentId = Helpers::ToInt32(data()["tournament_id"]);
    _liveOpTypeRow = _loRoomLeaderboard = typeRow("lo_room_leaderboards");
    if (_loRoomLeaderboard) setupDisplayContent();
    _tournamentType = typeRow("tournaments");
    if (!_tournamentType) throw GameError("the leaderboard " + std::to_string(id()) + " names no tournament");
    _objType = _tournamentType->getString("object");
    setReset();
    onEnded.add(this, [this] { _allianceListener = Connection(); });

    if (!started())
        onStarted.add(this, [this] { Game::DelayedCallback(whileAlive(this, [this] { startLeaderboard(); }), 1); });
    else if (active())
        whenAllowed([this] { setupTournament(); });
}

void RoomLeaderboardLiveOperation::changePlayer() {
    LiveOperation::changePlayer();
    _tournament.reset();
    _joinReq.reset();
    _allianceListener = Connection();
    _attempts = 0;
    if (started() && !ended()) startLeaderboard();
}

bool RoomLeaderboardLiveOperation::active() const {
    int32_t now = ServerTime::Now();
    return startTime() + lateStart < now && now < endTime();
}

bool RoomLeaderboardLiveOperation::preview() const {
    int32_t now = ServerTime::Now(), toStart = startTime() + lateStart - now;
    return toStart > 0 && toStart < promoTime() && now < endTime();
}

bool RoomLeaderboardLiveOperation::isAllianceReady() const {
    return isAlliance() && Game::Me() && Game::Me()->getInt("alliance") != 0;
}

TypeRowPtr RoomLeaderboardLiveOperation::league() const {
    return _tournament && _tournament->hasJoin() ? _tournament->join()->leagueType() : nullptr;
}

Text RoomLeaderboardLiveOperation::leagueSprite() const {
    TypeRowPtr row = league();
    return row ? row->getString("content") : Text();
}

void RoomLeaderboardLiveOperation::tournamentInfo(ServerRequest::Callback callback, bool getFriends, bool getGlobal) {
    constexpr int32_t limit = 100;
    if (!_tournament) return callback(*ServerRequest::unsent("TournamentsInfo"));
    _tournament->tournamentInfo(std::move(callback), getFriends, getGlobal, true, limit);
}

// Joining

void RoomLeaderboardLiveOperation::whenAllowed(Action step) {
    _joinReq = _tournamentType->getZML("join_req");
    if (_joinReq->canAfford()) {
        _joinReq.reset();
        return step();
    }
    _joinReq->onProgress.add(this, [this, step](TabulonML& requirement) {
        if (&requirement != _joinReq.get() || !requirement.canAfford()) return;
        std::exchange(_joinReq, nullptr)->dispose();
        step();
    });
    _joinReq->activateEvents();
}

void RoomLeaderboardLiveOperation::startLeaderboard() {
    whenAllowed([this] { TournamentSync::SyncTournaments(whileAlive(this, [this] { setupTournament(); })); });
}

bool RoomLeaderboardLiveOperation::tryAgainSoon() {
    constexpr int32_t retries = 5;
    if (_attempts >= retries) return false;
    ++_attempts;
    Game::DelayedCallback(whileAlive(this, [this] { startLeaderboard(); }), 3);
    return true;
}

void RoomLeaderboardLiveOperation::setupTournament() {
    _tournament = TournamentSync::FindCurrentTournamentWithId(_tournamentId);
    if (_tournament) return isAlliance() ? followClub() : joinTournament();
    if (!tryAgainSoon()) Game::DelayedCallback(whileAlive(this, [this] { _attempts = 0; }), 4);
}

void RoomLeaderboardLiveOperation::followClub() {
    auto check = [this](TabulonRow*) {
        if (isAllianceReady()) joinTournament();
    };
    if (!ended()) _allianceListener = Game::Me()->defaultRow()->onUpdate.add(check);
    check(nullptr);
}

void RoomLeaderboardLiveOperation::joinTournament() {
    if (ended() || !_tournament || _tournament->hasJoin()) return setReset();
    if (!_tournament->isRunning()) return void(tryAgainSoon());
    _tournament->joinTournament(whileAlive(this, [this](const ServerRequest& reply) { ready(&reply); }));
}

void RoomLeaderboardLiveOperation::setReset() {
    _hasReset = _tournament && _tournament->hasJoin();
    auto group = [this, row = league()](std::string_view column) {
        return (row && row->getInt(column) != 0 ? row : _tournamentType)->getInt(column);
    };
    _rewardId = group("reward_id");
    _rewardIdMembers = group("reward_id_members");
}

void RoomLeaderboardLiveOperation::ready(const ServerRequest* request) {
    setReset();
    if (_hasReset || (request && request->wasSuccessful())) {
        onReady();
        _isReady = true;
    }
    if (_isReady) alertInit();
}

#include "sync/tournaments/tournament_sync.hpp"

#include "base/value/contents.hpp"
#include "base/value/json.hpp"
#include "common/settings/settings.hpp"
#include "framework/root/start_up.hpp"
#include "net/commands/live/contests.hpp"
#include "net/pipeline/keep_reply.hpp"
#include "net/realtime/socket_manager.hpp"
#include "sync/detail/reading.hpp"

namespace {
using TournamentPtr = TournamentSync::TournamentPtr;

struct StoredTournaments {
    Text knownId;
    List raw, joins;
    std::vector<TournamentPtr> tournaments;
    int32_t nextSyncAvailableTime = 0;
    std::vector<Action> waiting;
    bool syncing = false;

    bool fresh() const { return ServerTime::Now() < nextSyncAvailableTime && knownId == mirrors::myId(); }
    void changePlayer() {
        knownId = mirrors::myId();
        raw = List();
        joins = List();
        tournaments.clear();
        syncing = false;
    }
};
const PerWorld<StoredTournaments> storedTournaments;

template <class Test>
std::optional<std::vector<TournamentPtr>> tournamentsWhere(Test passes) {
    std::vector<TournamentPtr> found;
    if (storedTournaments->knownId != mirrors::myId()) return {};
    for (const TournamentPtr& one : storedTournaments->tournaments)
        if (passes(*one)) found.push_back(one);
    return found.empty() ? std::nullopt : std::optional(found);
}

const StartUp::Wiring followTournaments([] {
    SocketManager::OnTournamentSync->add([] {
        storedTournaments->nextSyncAvailableTime = 0;  // something has changed, however lately he has asked
        TournamentSync::SyncTournaments();
    });
});
const StartUp::Step fetchTournaments(StartUp::Operation::TournamentSync, [](const Action& done) {
    mirrors::hasRows("tournaments") ? TournamentSync::BootStrap(done) : done();
});
}  // namespace

const ClassInfo TournamentSync::info("TournamentSync", &MonoStateMachine::info, makes<TournamentSync>());

void TournamentSync::onCreated() {
    MonoStateMachine::onCreated();
    if (!storedTournaments->fresh()) SyncTournaments();
}

void TournamentSync::SyncTournaments(Action callback) {
    StoredTournaments& stored = *storedTournaments;
    if (stored.fresh()) {
        ProcessServerData();
        if (callback) callback();
        return;
    }
    if (stored.knownId != mirrors::myId()) stored.changePlayer();
    stored.nextSyncAvailableTime = 0;
    if (callback) stored.waiting.push_back(std::move(callback));
    if (std::exchange(stored.syncing, true)) return;
    ServerBase::TournamentsSync([askedFor = stored.knownId](const ServerRequest& reply) {
        if (askedFor != storedTournaments->knownId) return;  // the new player's own request will answer everybody
        GotData(reply);
    });
}

void TournamentSync::GotData(const ServerRequest& reply) {
    constexpr int32_t freshFor = 60;
    StoredTournaments& stored = *storedTournaments;
    stored.syncing = false;
    if (!reply["tournaments"].none()) {
        stored.raw = listIn(reply["tournaments"]);
        stored.joins = listIn(reply["joins"]);
        stored.nextSyncAvailableTime = ServerTime::Now() + freshFor;
        // When one of them ends, the next has begun, of which this reply could not know.
        for (const Value& listed : stored.raw)
            if (int32_t end = mirrors::whole(listed["end_time"]); end > ServerTime::Now())
                stored.nextSyncAvailableTime = std::min(stored.nextSyncAvailableTime, end);
        ProcessServerData();
    }
    for (const Action& caller : std::exchange(stored.waiting, {})) guard("tournaments", caller);
}

void TournamentSync::ProcessServerData() {
    std::vector<TournamentPtr>& all = storedTournaments->tournaments;
    all.clear();
    for (const Value& listed : storedTournaments->raw) {
        auto made = std::make_shared<Tournament>(listed);
        auto same = std::ranges::find(all, made->id(), &Tournament::id);
        (same == all.end() ? all.emplace_back() : *same) = made;
    }
    for (const Value& join : storedTournaments->joins) {
        if (join["tournament_id"].none()) continue;
        TournamentPtr tournament = FindCurrentTournamentWithId(mirrors::whole(join["tournament_id"]));
        if (tournament && !tournament->hasJoin()) tournament->setJoin(Join(join, tournament->typeId()));
    }
}

TournamentPtr TournamentSync::FindCurrentTournamentWithId(int32_t id) {
    auto found = tournamentsWhere([=](Tournament& one) { return one.id() == id; });
    return found ? found->front() : nullptr;
}

TournamentPtr TournamentSync::FindCurrentTournamentByType(int32_t typeId) {
    auto found = FindCurrentTournamentsByType(typeId);
    return found ? found->front() : nullptr;
}

std::optional<std::vector<TournamentPtr>> TournamentSync::FindCurrentTournamentsByType(int32_t typeId) {
    return tournamentsWhere([=](Tournament& one) {
        return one.type() && one.type()->id() == typeId && one.startedTime() >= 0 && one.endedTime() == 0;
    });
}

std::optional<std::vector<TournamentPtr>> TournamentSync::GetJoinedTournaments() {
    return tournamentsWhere(
        [](Tournament& one) { return one.hasJoin() && one.startedTime() >= 0 && one.endedTime() == -1; });
}

TypeRowPtr TournamentSync::FindLeague(int32_t typeId, int32_t league) {
    for (TypeRow& row : TypeSelect::Select("tournament_leagues"))
        if (row.getInt("tournament_id") == typeId && row.getInt("league_id") == league) return row.shared();
    return nullptr;
}

// A tournament

TournamentSync::Tournament::Tournament(Value dictionary)
    : _dictionary(std::move(dictionary)),
      _type(TypeSelect::Select("tournaments", typeId())),
      _cacheTime(Helpers::settingInt("tournament_cache_time", 120)) {}

int32_t TournamentSync::Tournament::number(std::string_view key) const {
    return mirrors::whole(_dictionary[key]);
}

bool TournamentSync::Tournament::hasJoin() {
    if (_join && _type && mirrors::optionalText(*_type, "object") == "alliance") {
        int32_t club = mirrors::myClubId();
        if (club == 0 || _join->joinObjectId().string() != std::to_string(club)) {
            _join.reset();
            _cachedInfo.reset();  // it names that club as his
        }
    }
    return _join.has_value();
}

void TournamentSync::Tournament::joinTournament(ServerRequest::Callback callback) {
    constexpr int32_t joinedBefore = -4;
    _joinCallback = std::move(callback);
    ServerBase::TournamentsJoin(
        id(), [this, kept = shared_from_this(), who = mirrors::myId()](const ServerRequest& reply) {
            if (who != mirrors::myId()) return;
            if ((!reply.wasSuccessful() && reply.code() != joinedBefore) || Convert::text(reply["joined"]) != "1")
                return;
            storedTournaments->joins.add(reply["join"]);
            _join.emplace(reply["join"], typeId());
            if (auto waiting = std::exchange(_joinCallback, {})) waiting(reply);
            onJoinUpdated(*this);
        });
}

void TournamentSync::Tournament::tournamentInfo(ServerRequest::Callback callback, bool getFriends,
                                                bool getGlobalLeaders, bool getPromotions, int32_t limit) {
    if (_cachedInfo && ServerTime::Now() < _cacheLastTime + _cacheTime && _cachedPoints == pointsInHand()) {
        if (callback) callback(*_cachedInfo);
        return;
    }
    _infoCallback = std::move(callback);
    auto keep = [this, kept = shared_from_this()](const ServerRequest& reply) {
        if (reply.wasSuccessful()) {
            _cachedInfo = keepReply(reply);
            _cacheLastTime = ServerTime::Now();
            _cachedPoints = pointsInHand();
            _leaders = listIn(reply["leaders"]);
        }
        if (auto waiting = std::exchange(_infoCallback, {})) waiting(reply);
    };
    getInfo(keep, getFriends, getGlobalLeaders, getPromotions, limit);
}

// What he has of the currency by which it ranks. Another amount means other standings.
int64_t TournamentSync::Tournament::pointsInHand() const {
    Text currency = _type ? mirrors::optionalText(*_type, "counts") : Text();
    return currency.empty() ? 0 : mirrors::myRows("currencies").getOrCreate(currency)->getLong("amount");
}

void TournamentSync::Tournament::getInfo(ServerRequest::Callback callback, bool getFriends, bool getGlobalLeaders,
                                         bool getPromotions, int32_t limit) const {
    ServerBase::TournamentsInfo(id(), typeId(), getFriends, getGlobalLeaders, getPromotions, limit,
                                std::move(callback));
}

// A join

TournamentSync::Join::Join(Value dictionary, int32_t tournamentType)
    : _dictionary(std::move(dictionary)), _tournamentType(tournamentType) {
    if (Value read = Json::read(_dictionary["object_data"].text()); read.ifMap()) _objectData = read;
}

float TournamentSync::Join::score() const {
    return static_cast<float>(Convert::number(_dictionary["score"]).value_or(0));
}

Text TournamentSync::Join::joinObjectId() const {
    return Convert::text(_dictionary["object_id"]);
}

int32_t TournamentSync::Join::tournamentId() const {
    return mirrors::whole(_dictionary["tournament_id"]);
}

int32_t TournamentSync::Join::league() const {
    return mirrors::whole(_dictionary["league"]);
}

int32_t TournamentSync::Join::room() const {
    return mirrors::whole(_dictionary["room"]);
}

TypeRowPtr TournamentSync::Join::leagueType() const {
    return FindLeague(_tournamentType, league());
}

/*
 * Compares the player's club with its rank rules and asks the server to act where ClubUpkeep finds
 * something to do. `maintain` chains four checks, each starting only when the one before has
 * called back. Apart from that, `getSyncRequest` keeps the last successful reply and hands it out
 * again while it is fresh and belongs to the same club.
 */
#include "sync/club/alliance_sync.hpp"

#include "common/settings/settings.hpp"
#include "data/live/authority_server.hpp"
#include "net/commands/social/clubs.hpp"
#include "net/pipeline/keep_reply.hpp"
#include "sync/club/club_upkeep.hpp"
#include "sync/detail/reading.hpp"

const ClassInfo AllianceSync::info("AllianceSync", &Component::info, makes<AllianceSync>());

namespace {
using mirrors::myClubId;

ServerRequest::Callback goOn(Action callback) {
    // The reply is dropped unread, so the chain goes on after a failed request too.
    return [callback = std::move(callback)](const ServerRequest&) { callback(); };
}
}  // namespace

void AllianceSync::onStarted() {
    // `myAlliance` looks the club up by this id, so without a club the checks must not run.
    if (myClubId() != 0) maintain();
}

TabulonObject& AllianceSync::myAlliance() {
    return *TabulonAuthorityServer::Singleton().get(std::to_string(myClubId()), "alliance");
}

void AllianceSync::maintain(Action callback) {
    // The steps call their callback without testing it, so a missing one is replaced by an action
    // that does nothing.
    Action end = callback ? std::move(callback) : [] {};
    autoKick([end] { autoDemote([end] { autoPromote([end] { timedAutoPromote(end); }); }); });
}

void AllianceSync::autoKick(Action callback) {
    std::vector<Text> ids;
    // With a limit of 100 and a last activity at 1000, a member is still kept at 1100 and listed
    // at 1101.
    for (const TabulonRowPtr& member : ClubUpkeep::toKick(myAlliance(), ServerTime::Now()))
        ids.push_back(member->getString("userid"));
    if (ids.empty()) return callback();
    ServerBase::AlliancesKickAuto(ids, goOn(std::move(callback)));
}

void AllianceSync::autoDemote(Action callback) {
    // Unlike the kick, the request names nobody. The list only decides whether it is worth
    // sending.
    if (ClubUpkeep::toDemote(myAlliance(), ServerTime::Now()).empty()) return callback();
    ServerBase::AlliancesIdleDemote(goOn(std::move(callback)));
}

void AllianceSync::autoPromote(Action callback) {
    if (ClubUpkeep::rankToFill(myAlliance()) == 0) return callback();
    ServerBase::AlliancesFillMinRanks(goOn(std::move(callback)));
}

void AllianceSync::timedAutoPromote(Action callback) {
    if (ClubUpkeep::toPromote(myAlliance(), ServerTime::Now()).empty()) return callback();
    ServerBase::AlliancesTimedAutoPromote(goOn(std::move(callback)));
}

void AllianceSync::getSyncRequest(ServerRequest::Callback callback) {
    // Counted from the arrival of the reply. With the default of 60, a reply from 1000 still
    // serves at 1059, and at 1060 a new request goes out.
    bool fresh = _req && ServerTime::Now() - lastRequestTime < Helpers::settingInt("alliance_Sync_cooldown", 60);
    // The temporary shared pointer keeps the reply alive through the callback, even if `_req` is
    // replaced meanwhile.
    if (fresh && myClubId() == _lastAllianceId) return callback ? callback(*std::shared_ptr(_req)) : void();

    // The club is noted at sending, so the reply is filed under the club it was asked for even if
    // the player has moved. The component may be gone by then; the callback is still called.
    ServerBase::AlliancesSync([mirror = Ref(this), club = myClubId(), callback](const ServerRequest& reply) {
        if (mirror && reply.wasSuccessful()) {
            mirror->_req = keepReply(reply);
            mirror->lastRequestTime = ServerTime::Now();
            mirror->_lastAllianceId = club;
        }
        if (callback) callback(reply);
    });
}

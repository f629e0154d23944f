#include "net/wire/envelope.hpp"

#include <unordered_map>

#include "base/log/log.hpp"
#include "base/text/utf8.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/game/deferred.hpp"
#include "common/game/session.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "net/pipeline/server_request.hpp"
#include "net/pipeline/server_time.hpp"
#include "net/wire/paid_out.hpp"
#include "net/wire/secrets.hpp"

namespace {
PerWorld<std::unordered_map<Text, int64_t>> lastAppliedChanges;  // by credential

bool isOfWhoPlays(const Value& credential) {
    Text own = TabulonAuthorityServer::Singleton().credential().auth;
    return credential.text().empty() || credential.text() == own.view();
}

// Each reply brings all rows of the player and his club that the game lacked when it was made. So an overtaken one has
// nothing to add to them, unless it brings them whole: then the next reply brings what has changed since. Nor does it
// know the time any better.
bool isOvertaken(const Value& reply, const Value& credential) {
    int64_t change = reply["change"].integer();
    return change > 0 && change < Envelope::knownChange(credential) && reply["rowSets"].none();
}

void complain(const Text& method, std::string_view what) {
    Log::error("Error parsing server response to \"" + method.string() + "\": " + std::string(what));
}
bool isOwn(const Value& type, const Value& id) {
    User* me = TabulonAuthorityServer::Singleton().me();
    for (const TabulonObject* own : std::initializer_list<TabulonObject*>{me, me ? me->alliance() : nullptr})
        if (own && type == Value(own->type()) && Convert::text(id) == own->id()) return true;
    return false;
}

Map withoutOwnRows(const Value& reply) {
    Map rest = reply.ifMap()->copy();
    auto keepOthers = [&](const char* part, auto isMine) {
        List others;
        for (size_t i = 0; reply[part].ifList() && i < reply[part].ifList()->size(); ++i)
            if (!isMine(reply[part][i])) others.add(reply[part][i]);
        rest.set(part, others);
    };
    keepOthers("ins", [](const Value& each) { return isOwn(each["meta"]["object"], each["meta"]["object_id"]); });
    keepOthers("rowSets", [](const Value& each) { return isOwn(each[0], each[1]); });
    return rest;
}

PerWorld<int64_t> paymentsSoFar;

// The server takes for unseen what it has paid until the game asks for something else. What is asked within the same
// second of its clock changes nothing there, and this device's may be a second behind. Who is still here says so,
// unless he reads that he plays elsewhere: that covers it.
void confirmSeen(int64_t paidAt, int64_t payment) {
    constexpr double aLook = 1.1;
    auto confirm = [=] {
        if (*paymentsSoFar != payment || Game::sessionExpired()) return;
        if (ServerTime::Now() <= paidAt) return confirmSeen(paidAt, payment);
        ServerRequest::Send({.method = "EmptyRequest", .sendBehaviour = ServerRequest::SendBehaviour::InPassing});
    };
    Game::DelayedCallback(confirm, aLook);
}
}  // namespace

void Envelope::write(Map& fields, const Text& method, const Text& credential) {
    fields.set("c", method);
    fields.set("auth", credential);
    fields.set("v", std::to_string(Config::Version) + "." + std::to_string(Config::SubVersion));
    fields.set("b", std::to_string(Config::Build));
    fields.set("_t", std::to_string(ServerTime::Now()));
}

std::optional<Value> Envelope::open(const std::string& text, const Text& method, const Map& post) {
    const Value credential = post["auth"];
    // Signing in has no method, and its reply is one secret.
    if (!method.empty()) Helpers::Log(Secrets::hide(Utf8::firstUnits(text, 6000)));
    Json::Error error;
    Value reply = Json::read(text, &error);
    if (!reply.ifMap()) {
        complain(method, error.message.empty() ? "it is no map" : error.message);
        return Value();
    }
    if (!reply["old_version"].none()) {
        (*ServerRequest::OnOldVersion)();
        return {};
    }
    const Value &banned = reply["user_banned"], &reason = reply["ban_reason"];
    if (!banned.none() && !reason.none() && isOfWhoPlays(credential)) {
        (*ServerRequest::OnUserBanned)(Convert::text(reason), Convert::integer32(banned).value_or(0));
        return {};
    }
    if (const Value& time = reply["time"]; !time.none() && !isOvertaken(reply, credential)) {
        if (auto seconds = Convert::integer(time))
            ServerTime::hear(*seconds, Convert::integer(post["_t"]).value_or(0));
        else
            complain(method, "its time is none");
    }
    return reply;
}

// One that he was sent when he last played here undoes nothing either, if somebody else has played in between.
void Envelope::apply(const Value& reply, const Text& method, const Value& credential) {
    bool overtaken = isOvertaken(reply, credential);
    if (!overtaken) (*lastAppliedChanges)[Convert::text(credential)] = reply["change"].integer();
    bool undoes = overtaken || !isOfWhoPlays(credential);
    try {
        ServerRequest::ProcessResponse(undoes ? Value(withoutOwnRows(reply)) : reply);
    } catch (const std::exception& error) {
        complain(method, error.what());
    }
    if (!paidOut(reply).empty()) confirmSeen(reply["time"].integer(), ++*paymentsSoFar);
}

int64_t Envelope::knownChange(const Value& credential) {
    return (*lastAppliedChanges)[Convert::text(credential)];
}

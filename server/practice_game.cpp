#include "server/practice_game.hpp"

#include "base/codec/digest.hpp"
#include "base/time/clock.hpp"
#include "base/value/json.hpp"
#include "net/pipeline/signature.hpp"
#include "server/players/prepared_players.hpp"
#include "server/players/sign_in.hpp"
#include "server/protocol/posts.hpp"

namespace {
Map failure() {
    return {{"code", 0}, {"time", static_cast<int64_t>(Clock::current().utc())}};
}

// The game posts one thing after the other, and goes on when it has the reply. Only these do not wait for their turn.
bool outOfTurn(std::string_view command) {
    constexpr std::string_view kinds[] = {"Tutorial", "Notif", "Editor", "LogRun", "AvatarUpload", "AlliancesAvatar"};
    return std::any_of(std::begin(kinds), std::end(kinds), [&](auto kind) { return command.starts_with(kind); });
}

// What a repeated post has in common with the first. A batch is sent again as it was.
std::string fingerprint(const Map& fields) {
    if (fields["c"].text() == "Batch") return "Batch " + std::string(fields["sig"].text());
    Map lasting = fields.copy();
    for (const char* passing : {"_t", "sig", "_bd", "_stats"}) lasting.remove(passing);
    return (outOfTurn(fields["c"].text()) ? Accounts::outOfTurn : "") + Digest::sha256(Json::write(lasting));
}
}  // namespace

void PracticeGame::refresh() {
    if (_definitions.refresh()) _chat.announce({{"sc", "updateType"}});
}

void PracticeGame::beginNewPlayersAs(std::string_view prepared, const Map& changes) {
    _definitions.setPreparedPlayer(PreparedPlayers::read(_definitions, prepared, changes));
}

Answer PracticeGame::answer(const Question& question) {
    const Map& fields = question.form.fields;
    bool signIn = question.path == "/authPE.php";
    if (!signIn && question.path != "/index.php") return {"there is nothing here", 404, "text/plain"};
    // A sign-in may come without the envelope that all else has.
    if ((!signIn || fields.has("sig")) && fields["sig"].text() != Signature::make(fields))
        return {Json::write(failure())};
    return signIn ? Answer{Json::write(SignIn(_definitions, _store).answer(fields["payload"].text()))}
                  : carryOut(fields);
}

Answer PracticeGame::carryOut(const Map& fields) {
    auto session = _store.accounts.session(fields["auth"].text());
    Posts posts(_definitions, _store, session);
    if (!session) return {Json::write(posts.finish(posts.run(fields)))};

    std::string post = fingerprint(fields);
    Map reply;
    if (auto kept = _store.accounts.keptReply(session->id, post)) {
        reply = *Json::read(*kept).ifMap();
    } else {
        // Whoever asks again after the server broke off finds either nothing done, or the reply.
        _store.database.together([&] {
            if (!post.starts_with(Accounts::outOfTurn)) _store.accounts.forgetEarlierReplies(session->id);
            int64_t before = _store.objects.lastChange();
            reply = posts.run(fields);
            if (_store.objects.lastChange() != before) _store.accounts.keepReply(session->id, post, Json::write(reply));
        });
        for (const Push& push : posts.pushes()) _chat.deliver(push);
    }
    int64_t seen = _store.objects.lastChange();
    return {.body = Json::write(posts.finish(reply)), .onSent = [this, id = session->id, post, seen](bool delivered) {
                if (!delivered) return;
                _store.accounts.forgetReply(id, post);
                _store.accounts.setSeen(id, seen);
            }};
}

#include "server/practice_game.hpp"

#include "base/life/guard.hpp"
#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/base/versions.hpp"
#include "net/commands/server_command.hpp"
#include "net/wire/post_headers.hpp"
#include "net/wire/signature.hpp"
#include "server/commands/social/photos.hpp"
#include "server/players/prepared_players.hpp"
#include "server/players/sign_in.hpp"
#include "server/protocol/posts.hpp"

namespace {
Map failure() {
    return {{"code", 0}, {"time", static_cast<int64_t>(Clock::current().utc())}};
}

Map withoutRows(const Map& reply) {
    Map rest = reply.copy();
    for (const char* rows : {"ins", "whole"}) rest.set(rows, List());
    return rest;
}

bool olderThan(std::string_view version, std::string_view least) {
    try {
        return Helpers::CompareVersions(version, least) == Helpers::VersionComparison::Older;
    } catch (const GameError&) {
        return false;
    }
}

// What only the device knows waits there for the next start: see Way::Lasting.
bool mayComeLate(const Value& asked) {
    return std::ranges::any_of(ServerBase::ServerCommand::all(), [name = asked["c"].text()](auto* command) {
        return command->wireName() == name && command->way() == ServerBase::Way::Lasting;
    });
}

// How long ago a post may have been asked for. A late report still counts for its own day, with all that it travels
// with.
double longestWayOf(const Map& post) {
    constexpr double anHour = 3600, aWeek = 7 * 86400;
    bool late = mayComeLate(post) || std::ranges::any_of(listIn(Json::read(post["batches"].text())), mayComeLate);
    return late ? aWeek : anHour;
}
}  // namespace

void PracticeGame::refresh() {
    _store.clock.look();
    if (_packs.refresh()) _definitions.setPackVersions(_packs.versions());
    _chat.sayWhatIsDue();
    if (!_definitions.refresh()) return;
    Log::message("the tables have changed, and whoever plays gets the new ones");
    _chat.announceTables();
}

void PracticeGame::beginNewPlayersAs(std::string_view prepared, const Map& changes) {
    _definitions.setPreparedPlayer(PreparedPlayers::read(_definitions, prepared, changes));
}

Answer PracticeGame::answer(const Question& question) {
    _store.clock.look();
    if (std::optional<std::string> pack = _packs.fetch(question.path))
        return {.body = std::move(*pack),
                .type = question.path.ends_with(".png") ? "image/png" : "application/octet-stream",
                .lasts = true};
    if (std::optional<std::string> photo = findPhoto(_store.objects, question.path))
        return {std::move(*photo), 200, "image/png"};
    if (std::optional<Answer> file = _page.fetch(question)) return std::move(*file);
    const Map& fields = question.form.fields;
    bool signIn = question.path == "/authPE.php";
    if (!signIn && question.path != "/index.php") return {"there is nothing here", 404, "text/plain"};
    // A sign-in may come without the envelope that all else has.
    if ((!signIn || fields.has("sig")) && fields["sig"].text() != Signature::make(fields))
        return {Json::write(failure())};
    return signIn ? letIn(fields["payload"].text()) : carryOut(question);
}

Answer PracticeGame::letIn(std::string_view payload) {
    SignIn signIn(_definitions, _store);
    Answer answer{Json::write(signIn.answer(payload))};
    for (const Push& push : signIn.pushes()) _chat.deliver(push);
    return answer;
}

// The reply for a game that is too old, or a player whose personal row says "banned_until": a time, or -1 for good.
std::optional<Map> PracticeGame::turnAway(const Map& fields, int64_t player) {
    Map reply = failure();
    std::string version = std::string(fields["v"].text()) + "." + std::string(fields["b"].text());
    std::string least(_definitions.setting("least_version").text("0"));
    if (fields.has("v") && olderThan(version, least)) {
        reply.set("old_version", 1);
        return reply;
    }
    Value personal = player ? _store.objects.columns({"user", std::to_string(player)}, "personal") : Value();
    int64_t until = personal["banned_until"].integer();
    if (until != -1 && until <= reply["time"].integer()) return {};
    reply.set("user_banned", until);
    reply.set("ban_reason", personal["ban_reason"].text());
    return reply;
}

Answer PracticeGame::carryOut(const Question& question) {
    Map fields = question.form.fields.copy();
    for (const Form::File& file : question.form.files) fields.set(file.name, file.bytes);
    auto session = _store.accounts.session(fields["auth"].text());
    if (int64_t known = Convert::parseInteger(question.knownChange).value_or(0); session)
        session->seen =
            known > _store.objects.lastChange() ? Accounts::Session::nothing : std::max(session->seen, known);
    if (auto refusal = turnAway(fields, session ? session->player : 0)) return {Json::write(*refusal)};
    Posts posts(_definitions, _store, session);

    auto kept =
        session ? _store.accounts.keptReply(session->player, question.key) : _store.accounts.farewell(question.key);
    if (kept) return {Json::write(posts.finish(*Json::read(*kept).ifMap()))};

    // Whoever asks again after the server broke off finds either nothing done, or the reply.
    Map reply;
    bool gone = false;
    if (std::optional<int64_t> asked = PostHeaders::askedAt(question.key); asked && session)
        _store.clock.lookBackTo(static_cast<double>(*asked), session->player, longestWayOf(fields));
    _store.database.together([&] {
        int64_t before = _store.database.writes();
        reply = posts.run(fields);
        bool didSomething = _store.database.writes() != before || !posts.pushes().empty();
        gone = session && !_store.accounts.exists(session->player);
        if (gone) _chat.forget(session->player);
        if (didSomething) _store.clock.keep();
        if (!session || question.key.empty() || !didSomething) return;
        if (gone)
            _store.accounts.keepFarewell(question.key, Json::write(withoutRows(reply)));
        else
            _store.accounts.keepReply(session->player, question.key, Json::write(reply));
    });
    _store.clock.look();
    for (const Push& push : posts.pushes()) _chat.deliver(push);
    if (session && !gone) _chat.catchUp(session->player);
    if (gone) _store.database.keepCopy(Database::OldCopies::Drop);  // they knew him
    return {Json::write(posts.finish(reply))};
}

#include "server/protocol/posts.hpp"

#include "base/life/guard.hpp"
#include "base/time/clock.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "server/commands/analytics/statistics.hpp"
#include "server/commands/command.hpp"
#include "server/commands/settling.hpp"

namespace {
constexpr size_t largestBatch = 500, mostInstructions = 2000;

int64_t now() {
    return static_cast<int64_t>(Clock::current().utc());
}

Map instruction(const char* kind, const StoredObjects::Name& object, const StoredObjects::Row& row) {
    Map meta{{"object", object.type}, {"object_id", object.id}, {"row_set", row.rowSet}, {"key", row.key}};
    return {{"0", kind}, {"meta", meta}};
}

// A game sends nothing but texts. What else a batch holds is taken as if it had.
Map asTexts(const Map& part) {
    Map fields;
    for (auto& [name, value] : part) fields.set(name, Convert::text(value));
    return fields;
}
}  // namespace

Map Posts::run(const Map& fields) {
    if (_session) settle();
    if (_session && (fields.has("_stats") || fields.has("_bd")))
        attempt(fields, [](CommandCall& call) { return guard("statistics", [&] { keepStatistics(call); }); });
    Map reply{{"code", 1}};
    if (fields["c"].text() == "Batch") {
        List results;
        Value parts = Json::read(fields["batches"].text());
        for (size_t i = 0; parts.ifList() && i < std::min(parts.ifList()->size(), largestBatch); ++i)
            results.add(parts[i].ifMap() ? runPart(asTexts(*parts[i].ifMap())) : Map{{"code", 0}});
        reply.set("batches", results);
    } else {
        reply = runPart(fields);
    }
    reply.set("ins", _instructions);
    reply.set("whole", _whole);
    _world.reset();
    return reply;
}

// All at once, which is cheap. Only when that fails, one by one: a feature's fault must not hold up the others.
void Posts::settle() {
    auto settled = [this](const std::vector<Settling>& settlings) {
        auto work = [&](CommandCall& call) { return guard("settling", [&] { Settling::run(call, settlings); }); };
        return attempt({}, work).kept;
    };
    if (settled(Settling::all())) return;
    for (const Settling& one : Settling::all()) settled({one});
}

Map Posts::runPart(const Map& fields) {
    if (_instructions.size() > mostInstructions) return {{"code", 0}};
    if (_session && !_store.accounts.exists(_session->player)) return {{"code", 0}};  // the part before has deleted him
    return attempt(fields, [&](CommandCall& call) { return Command::run(fields["c"].text(), call); }).reply;
}

Posts::Outcome Posts::attempt(const Map& fields, const std::function<bool(CommandCall&)>& work) {
    if (!_world) _world.emplace(_definitions, _store.objects, _session ? _session->player : 0);
    CommandCall call{fields, *_world, _store, _definitions, now()};
    if (_session) call.session = _session->id, call.leftBehind = _session->leftBehind;
    bool kept = _store.database.attempt([&] {
        try {
            if (!work(call)) {
                call.reply = {{"code", 0}};
                return false;
            }
        } catch (const CommandCall::Ended&) {
            return false;
        }
        if (call.refused) return false;
        _world->save();
        for (int64_t player : _world->takeChanged()) call.wake(player);
        return true;
    });
    for (const StoredObjects::Name& object : call.whole)
        if (kept || call.refused) _whole.add(List{object.type, object.id});
    if (!kept) {
        _world.reset();  // with all that it has half done
        return {false, call.reply};
    }
    for (const Value& each : call.instructions) _instructions.add(each);
    _pushes.insert(_pushes.end(), call.pushes.begin(), call.pushes.end());
    return {true, call.reply};
}

Map Posts::finish(Map reply) {
    List instructions = reply["ins"].ifList()->copy(), rowSets;
    List whole = *reply["whole"].ifList();
    reply.remove("whole");
    for (const Value& object : whole)
        addRows({std::string(object[0].text()), std::string(object[1].text())}, true, instructions, rowSets);
    for (const StoredObjects::Name& object : ownObjects())
        if (std::find(whole.begin(), whole.end(), Value(List{object.type, object.id})) == whole.end())
            addRows(object, _session->seen == Accounts::Session::nothing, instructions, rowSets);

    reply.set("time", now());
    if (_session) reply.set("change", _store.objects.lastChange());
    reply.set("ins", instructions);
    if (!rowSets.empty()) reply.set("rowSets", rowSets);
    return reply;
}

std::vector<StoredObjects::Name> Posts::ownObjects() {
    if (!_session) return {};
    StoredObjects::Name me{"user", std::to_string(_session->player)};
    Value columns = _store.objects.columns(me, "users");
    return {me, {"alliance", Convert::text(columns["alliance"]).string()}};
}

// A club's passcode is only for members whose rank may see it. Of two who are apart neither learns when the other was
// last there. The chat's key is for the device that is played on: the others learn by it that they are not.
Value Posts::visible(const StoredObjects::Name& object, const StoredObjects::Row& row) const {
    Value columns = Json::read(row.data);
    if (object.type == "user" && row.rowSet == "personal" && _session->leftBehind && columns.ifMap()) {
        Map shown = *columns.ifMap();
        shown.set("chat_key", "");
        return shown;
    }
    if (object.type != "alliance" || !columns.ifMap()) return columns;
    if (row.rowSet == "members" && _session &&
        !_store.objects.row({"user", std::to_string(_session->player)}, "blocked", row.key).empty()) {
        Map shown = *columns.ifMap();
        shown.remove("last_active");
        return shown;
    }
    if (row.rowSet != "alliances") return columns;
    Value member = _store.objects.columns(object, "members", std::to_string(_session ? _session->player : 0));
    const Value& rank = _definitions.rows("alliance_ranks")[Convert::text(member["rank"])];
    Map shown = *columns.ifMap();
    if (Convert::integer(rank["see_passcode"]) != 1) shown.remove("passcode");
    return shown;
}

void Posts::addRows(const StoredObjects::Name& object, bool whole, List& instructions, List& rowSets) {
    const Map* sets = _definitions.rowSets()[object.type].ifMap();
    if (!sets) return;
    for (auto& [name, keys] : *sets)
        if (whole && !name.view().starts_with('_')) rowSets.add(List{object.type, object.id, name});

    auto rows = whole ? _store.objects.load(object) : _store.objects.changedSince(object, _session->seen);
    for (const StoredObjects::Row& row : rows) {
        if (!sets->has(row.rowSet) || row.rowSet.starts_with('_')) continue;
        Map told = instruction(row.data.empty() ? "delete" : "update", object, row);
        if (!row.data.empty()) told.set("data", visible(object, row));
        instructions.add(told);
    }
}

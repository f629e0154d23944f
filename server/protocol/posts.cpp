#include "server/protocol/posts.hpp"

#include "base/time/clock.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "server/commands/command.hpp"

namespace {
constexpr size_t largestBatch = 500, mostInstructions = 2000;

int64_t now() {
    return static_cast<int64_t>(Clock::current().utc());
}

Map instruction(const char* kind, const StoredObjects::Name& object, const StoredObjects::Row& row) {
    Map meta{{"object", object.type}, {"object_id", object.id}, {"row_set", row.rowSet}, {"key", row.key}};
    return {{"0", kind}, {"meta", meta}};
}
}  // namespace

Map Posts::run(const Map& fields) {
    List instructions, whole;
    Map reply{{"code", 1}};
    if (fields["c"].text() == "Batch") {
        List results;
        Value parts = Json::read(fields["batches"].text());
        for (size_t i = 0; parts.ifList() && i < std::min(parts.ifList()->size(), largestBatch); ++i)
            results.add(parts[i].ifMap() ? runPart(*parts[i].ifMap(), instructions, whole) : Map{{"code", 0}});
        reply.set("batches", results);
    } else {
        reply = runPart(fields, instructions, whole);
    }
    reply.set("ins", instructions);
    reply.set("whole", whole);
    _world.reset();
    return reply;
}

Map Posts::runPart(const Map& fields, List& instructions, List& whole) {
    if (instructions.size() > mostInstructions) return {{"code", 0}};
    if (!_world) _world.emplace(_definitions, _store.objects, _session ? _session->player : 0);
    CommandCall call{fields, *_world, _store, _definitions, now()};
    if (!Command::run(fields["c"].text(), call)) {
        _world.reset();  // with all that it has half done
        return {{"code", 0}};
    }
    _world->save();
    for (const Value& each : call.instructions) instructions.add(each);
    for (const StoredObjects::Name& object : call.whole) whole.add(List{object.type, object.id});
    return call.reply;
}

Map Posts::finish(Map reply) {
    List instructions = reply["ins"].ifList()->copy(), rowSets;
    List whole = *reply["whole"].ifList();
    reply.remove("whole");
    for (const Value& object : whole)
        addRows({std::string(object[0].text()), std::string(object[1].text())}, true, instructions, rowSets);
    for (const StoredObjects::Name& object : ownObjects())
        if (std::find(whole.begin(), whole.end(), Value(List{object.type, object.id})) == whole.end())
            addRows(object, false, instructions, rowSets);

    reply.set("time", now());
    reply.set("ins", instructions);
    if (!rowSets.empty()) reply.set("rowSets", rowSets);
    return reply;
}

std::vector<StoredObjects::Name> Posts::ownObjects() {
    if (!_session) return {};
    StoredObjects::Name me{"user", std::to_string(_session->player)};
    Value columns = Json::read(_store.objects.row(me, "users", ""));
    return {me, {"alliance", Convert::text(columns["alliance"]).string()}};
}

void Posts::addRows(const StoredObjects::Name& object, bool whole, List& instructions, List& rowSets) {
    const Map* sets = _definitions.rowSets()[object.type].ifMap();
    if (!sets) return;
    for (auto& [name, keys] : *sets)
        if (whole && !name.view().starts_with('_')) rowSets.add(List{object.type, object.id, name});

    for (const StoredObjects::Row& row : _store.objects.changedSince(object, whole ? -1 : _session->seen)) {
        if (!sets->has(row.rowSet) || row.rowSet.starts_with('_')) continue;
        if (row.data.empty() && whole) continue;
        Map told = instruction(row.data.empty() ? "delete" : "update", object, row);
        if (!row.data.empty()) told.set("data", Json::read(row.data));
        instructions.add(told);
    }
}

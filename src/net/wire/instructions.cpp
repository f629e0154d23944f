#include "base/life/guard.hpp"
#include "base/log/log.hpp"
#include "base/value/convert.hpp"
#include "data/device/authority_device.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_select.hpp"
#include "net/pipeline/server_request.hpp"

namespace {
const List& needList(const Value& value, const char* what) {
    if (const List* list = value.ifList()) return *list;
    throw GameError(std::string(what) + " is no list");
}

// Some servers write an empty map as an empty list.
Map needMap(const Value& instruction, const char* member) {
    const Value& value = instruction[member];
    if (const Map* map = value.ifMap()) return *map;
    if (const List* list = value.ifList(); list && list->empty()) return {};
    throw GameError(std::string("\"") + member + "\" is no map");
}
Text needText(const Value& instruction, const char* member) {
    if (const Text* text = instruction[member].ifText()) return *text;
    throw GameError(std::string("\"") + member + "\" is no text");
}

// The rows of the sets that a reply brings whole. A row that it mentions loses its mark.
class RowSetPurger {
public:
    explicit RowSetPurger(const List& targets) {
        for (const Value& target : targets) {
            if (needList(target, "a target of \"rowSets\"").size() < 3)
                throw GameError("a target of \"rowSets\" is short");
            mark(Convert::text(target[0]), Convert::text(target[1]), Convert::text(target[2]));
        }
    }

    void purge() {
        for (const TabulonRowPtr& row : _rows)
            if (row->purgeTaget()) row->rowSet().delete_(row.get());
    }

private:
    void mark(const Text& type, const Text& id, const Text& name) {
        TabulonRowSet* rowSet = TabulonAuthorityServer::Singleton().get(id, type)->getRowSet(name);
        if (!rowSet) return;
        for (auto& [key, row] : rowSet->rows()) {
            row->setPurgeTaget(true);
            _rows.push_back(row);
        }
    }

    std::vector<TabulonRowPtr> _rows;
};

void follow(const Value& instruction) {
    auto& server = TabulonAuthorityServer::Singleton();
    auto& types = TypeSelect::Singleton();
    if (instruction["0"].none()) throw GameError("it has no kind");
    Text kind = Convert::text(instruction["0"]);
    if (kind == "update")
        server.update(needMap(instruction, "meta"), needMap(instruction, "data"));
    else if (kind == "delete")
        server.delete_(needMap(instruction, "meta"));
    else if (kind == "ObjDef")
        server.addDef(needText(instruction, "object"), needMap(instruction, "rowSets"));
    else if (kind == "DeviceObjDef")
        TabulonAuthorityDevice::Singleton().addDef(needText(instruction, "object"), needMap(instruction, "rowSets"));
    else if (kind == "TypeSet")
        types.register_(needText(instruction, "table"),
                        TypeTable::make(needText(instruction, "table"),
                                        instruction["data"].none() ? Map() : needMap(instruction, "data")));
    else if (kind == "TypeAppend")
        types.append(needText(instruction, "table"), needMap(instruction, "data"));
    else
        Log::error("Instruction unknown " + kind.string());
}
}  // namespace

void ServerRequest::ProcessResponse(const Value& reply) {
    const Value &rowSets = reply["rowSets"], &instructions = reply["ins"];
    RowSetPurger purger(rowSets.none() ? List() : needList(rowSets, "\"rowSets\""));
    if (!instructions.none()) {
        int number = 0;
        for (const Value& instruction : needList(instructions, "\"ins\"")) try {
                follow(instruction);
                ++number;
            } catch (const std::exception& error) {
                throw GameError("instruction " + std::to_string(number) + ": " + error.what());
            }
    }
    purger.purge();
}

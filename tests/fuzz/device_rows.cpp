/*
 * Stores the input as the file of one row set, opens it, edits and sorts the rows and saves them
 * by quitting. A second World then loads the saved file and must hold equal rows. Each World has
 * its own files, so the saved one has to be carried across.
 */
#include <cstdint>
#include <cstdlib>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/value/json.hpp"
#include "data/device/authority_device.hpp"
#include "data/live/tabulon.hpp"
#include "engine/files/files.hpp"

namespace {
TabulonRowSet* openRows() {
    TabulonAuthorityDevice& device = TabulonAuthorityDevice::Singleton();
    device.addDef("user", {{"users", List{"a", "b"}}});
    return device.get("A1", "user")->getRowSet("users");
}
}  // namespace

// A file of kept rows: damaged ones are refused; rows of any shape can be read, changed, written and come back the
// same.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    std::string_view bytes(reinterpret_cast<const char*>(data), size);
    World world;
    World::Enter inside(world);
    Log::setQuiet(true);
    std::string name = TabulonRowSet::DeviceAuthorityInternalFileName("user", "A1", "users");
    Files::persistent().write(name, bytes);
    TabulonRowSet* rows = openRows();

    // Input that is a JSON map is also set directly, so its rows are tried whatever the file
    // reader made of the bytes.
    Value parsed = Json::read(bytes);
    if (parsed.ifMap()) rows->setNativeData(*parsed.ifMap());
    for (TabulonRow& row : rows) {
        for (auto& [column, value] : row.nativeData().copy()) {
            row.getFloat(column);
            row.getString(column);
            TabulonRowSet::test(value, Operator::GreaterThan, row["a"]);
        }
        row.set("b", row.rowKey());
        if (row.getFloat("a") > 1) rows->delete_(&row);
    }
    rows->sort("a");
    rows->getOrCreate("x", size);
    Tabulon::OnApplicationQuit();

    World next;
    World::Enter other(next);
    Files::persistent().write(
        name, *[&] {
            // Goes back to the first World just for this read; the write outside happens in the
            // second.
            World::Enter before(world);
            return Files::persistent().read(name);
        }());
    if (!(Value(openRows()->nativeData()) == Value(rows->nativeData()))) std::abort();
    return 0;
}

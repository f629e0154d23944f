// How fast the definition tables are there, how fast a column is read, and how fast a reply reaches the live rows.

#include <cstdio>

#include "base/value/json.hpp"
#include "bench/support/tables.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_select.hpp"

namespace {
// Of one call, in nanoseconds.
template <class Call>
double each(Call call) {
    // Writing to a volatile keeps the compiler from dropping the calls as unused work.
    volatile int64_t sum = 0;
    double milliseconds = bestMilliseconds([&] {
        int64_t all = 0;
        for (int i = 0; i < 1'000'000; ++i) all += call();
        sum = sum + all;
    });
    // With a million calls in a run, its milliseconds are the nanoseconds of one call: 5 ms /
    // 1,000,000 = 5 ns.
    return milliseconds;
}

// Parses the text and registers each entry below "type" as a table made from its "data". Both must
// be maps, since neither pointer is tested before it is followed.
void registerTables(const std::string& text) {
    Value file = Json::read(text);
    for (auto& [name, entry] : *file["type"].ifMap())
        TypeSelect::Singleton().register_(name, TypeTable::make(name, *entry["data"].ifMap(), "hash"));
}

// One update instruction for each row. Types run from 1 to 500 and then repeat: row 77 has type
// 78, and row 500 has type 1 again, so 5000 rows share each definition among ten.
std::string makeReply(int rows) {
    std::string text = "[";
    for (int i = 0; i < rows; ++i)
        text += std::string(i > 0 ? "," : "") +
                R"({"0":"update","object":"user","object_id":"7","row_set":"table_1","key":")" + std::to_string(i) +
                R"(","data":{"type":)" + std::to_string(i % 500 + 1) + R"(,"amount":)" + std::to_string(i) +
                R"(,"received":1750000000}})";
    return text + "]";
}
}  // namespace

int main() {
    World world;
    World::Enter inside(world);

    std::string text = makeTables(20'000'000);
    // Read after the text is allocated. The parsed JSON is local to registerTables, so the
    // difference is what registration leaves behind.
    size_t before = heapInUse();
    registerTables(text);
    double memory = static_cast<double>(heapInUse() - before) / static_cast<double>(text.size());
    double parsing = bestMilliseconds([&] { Json::read(text); });
    std::printf("%zu MB of tables: ready in %.0f ms, of which reading the JSON %.0f ms\n", text.size() / 1'000'000,
                bestMilliseconds([&] { registerTables(text); }), parsing);
    std::printf("memory / text: %.2f\n\n", memory);

    TabulonAuthorityServer& server = TabulonAuthorityServer::Singleton();
    server.addDef("user", {{"table_1", List{"type"}}});
    std::string reply = makeReply(5000);
    // Parses the reply anew on every run, so the figure goes from text to live rows.
    auto apply = [&] {
        Value instructions = Json::read(reply);
        for (const Value& instruction : *instructions.ifList())
            server.update(*instruction.ifMap(), *instruction["data"].ifMap());
    };
    // Once outside the timing, so that the timed runs meet rows that are already there.
    apply();
    std::printf("5000 rows updated from the reply's text: %.2f ms\n\n", bestMilliseconds(apply));

    // The object and row set that makeReply names; row 77 is among its 5000.
    TabulonRowSet* items = server.get("7", "user")->getRowSet("table_1");
    TabulonRowPtr row = items->get(77);
    TypeRowPtr definition = row->type();
    std::printf("definition row, getInt of a number: %.1f ns\n", each([&] { return definition->getInt("group_id"); }));
    std::printf("definition row, getInt of a text: %.1f ns\n", each([&] { return definition->getInt("priority"); }));
    std::printf("live row, getInt: %.1f ns\n", each([&] { return row->getInt("amount"); }));
    std::printf("live row, getInt from the definition: %.1f ns\n", each([&] { return row->getInt("group_id"); }));
    std::printf("Select(table, id)->getInt: %.1f ns\n",
                each([&] { return TypeSelect::Select("table_1", 77)->getInt("group_id"); }));
}

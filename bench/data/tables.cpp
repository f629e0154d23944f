// How fast the definition tables are there, how fast a column is read, and how fast a reply reaches the live rows.

#include <malloc.h>

#include <chrono>
#include <cstdio>

#include "base/value/json.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_select.hpp"

namespace {
// As the cache file holds them.
std::string makeTables(size_t size) {
    std::string text = "{\"type\":{";
    for (int table = 0; text.size() < size; ++table) {
        if (table > 0) text += ',';
        text += "\"table_" + std::to_string(table) + "\":{\"hash\":\"8f14e45fceea167a\",\"data\":{";
        for (int row = 1; row <= 500; ++row) {
            std::string id = std::to_string(row);
            if (row > 1) text += ',';
            text += "\"" + id + "\":{\"id\":" + id + ",\"name\":\"item_" + std::to_string(table) + "_" + id +
                    "\",\"sprite\":\"sprites/items/icon_" + id + "\",\"group_id\":" + std::to_string(row % 9) +
                    ",\"priority\":\"" + std::to_string(row % 40) + "\",\"price_usd\":" + std::to_string(row % 30) +
                    ".99,\"active\":1,\"payout\":[[\"cell\",\"currencies\",\"" + std::to_string(row % 12) +
                    "\",\"amount\",\"+=\"," + std::to_string(row * 25) + "]],\"description\":\"Win " + id +
                    " times in a row \\u2013 and the garden opens its gate.\"}";
        }
        text += "}}";
    }
    return text + "}}";
}

// The best of a few runs, in milliseconds.
template <class Call>
double best(Call call) {
    double best = 1e9;
    for (int i = 0; i < 7; ++i) {
        auto start = std::chrono::steady_clock::now();
        call();
        std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
        best = std::min(best, time.count());
    }
    return best;
}

// Of one call, in nanoseconds.
template <class Call>
double each(Call call) {
    volatile int64_t sum = 0;
    double milliseconds = best([&] {
        int64_t all = 0;
        for (int i = 0; i < 1'000'000; ++i) all += call();
        sum = sum + all;
    });
    return milliseconds;
}

size_t heapInUse() {
    struct mallinfo2 info = mallinfo2();
    return info.uordblks + info.hblkhd;
}

void registerTables(const std::string& text) {
    Value file = Json::read(text);
    for (auto& [name, entry] : *file["type"].ifMap())
        TypeSelect::Singleton().register_(name, TypeTable::make(name, *entry["data"].ifMap(), "hash"));
}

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
    size_t before = heapInUse();
    registerTables(text);
    double memory = static_cast<double>(heapInUse() - before) / static_cast<double>(text.size());
    double parsing = best([&] { Json::read(text); });
    std::printf("%zu MB of tables: ready in %.0f ms, of which reading the JSON %.0f ms\n", text.size() / 1'000'000,
                best([&] { registerTables(text); }), parsing);
    std::printf("memory / text: %.2f\n\n", memory);

    TabulonAuthorityServer& server = TabulonAuthorityServer::Singleton();
    server.addDef("user", {{"table_1", List{"type"}}});
    std::string reply = makeReply(5000);
    auto apply = [&] {
        Value instructions = Json::read(reply);
        for (const Value& instruction : *instructions.ifList())
            server.update(*instruction.ifMap(), *instruction["data"].ifMap());
    };
    apply();
    std::printf("5000 rows updated from the reply's text: %.2f ms\n\n", best(apply));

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

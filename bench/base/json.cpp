// How fast tables become values, next to RapidJSON reading the same text into its own document.

#include <malloc.h>
#include <rapidjson/document.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <string>

#include "base/value/json.hpp"

namespace {

// Tables as the server sends them: rows of the same columns, with numbers, texts and small lists.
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

// The best of a few runs; what a run made ends outside the measured time.
template <class Call>
double bestMilliseconds(Call call) {
    double best = 1e9;
    for (int i = 0; i < 7; ++i) {
        auto start = std::chrono::steady_clock::now();
        auto made = call();
        std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
        best = std::min(best, time.count());
    }
    return best;
}

size_t heapInUse() {
    struct mallinfo2 info = mallinfo2();
    return info.uordblks + info.hblkhd;
}

}  // namespace

int main() {
    std::string text = makeTables(20'000'000);

    size_t before = heapInUse();
    Value tables = Json::read(text);
    double memory = static_cast<double>(heapInUse() - before) / static_cast<double>(text.size());

    double reading = bestMilliseconds([&] { return Json::read(text); });
    double writing = bestMilliseconds([&] { return Json::write(tables); });
    double yardstick = bestMilliseconds([&] {
        rapidjson::Document document;
        document.Parse(text.data(), text.size());
        return document;
    });

    std::printf("%zu MB of tables: read in %.0f ms, written in %.0f ms\n", text.size() / 1'000'000, reading, writing);
    std::printf("reading / RapidJSON's own document (%.0f ms): %.2f\n", yardstick, reading / yardstick);
    std::printf("memory / text: %.2f\n", memory);
}

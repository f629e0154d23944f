// How fast tables become values, next to RapidJSON reading the same text into its own document.

#include <rapidjson/document.h>

#include <cstdio>
#include <string>

#include "base/value/json.hpp"
#include "bench/support/tables.hpp"

int main() {
    std::string text = makeTables(20'000'000);

    // The text is already allocated, so the difference in heap is what the parsed value itself
    // holds. A printed 2.00 means two bytes of heap for each byte of text.
    size_t before = heapInUse();
    Value tables = Json::read(text);
    double memory = static_cast<double>(heapInUse() - before) / static_cast<double>(text.size());

    double reading = bestMilliseconds([&] { return Json::read(text); });
    double writing = bestMilliseconds([&] { return Json::write(tables); });
    // The document is returned, as the value is in the reading above, so both results reach the
    // timer on the same terms.
    double yardstick = bestMilliseconds([&] {
        rapidjson::Document document;
        document.Parse(text.data(), text.size());
        return document;
    });

    std::printf("%zu MB of tables: read in %.0f ms, written in %.0f ms\n", text.size() / 1'000'000, reading, writing);
    std::printf("reading / RapidJSON's own document (%.0f ms): %.2f\n", yardstick, reading / yardstick);
    std::printf("memory / text: %.2f\n", memory);
}

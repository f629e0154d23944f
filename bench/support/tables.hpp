#pragma once

#include <malloc.h>

#include <algorithm>
#include <ctime>
#include <string>
#include <type_traits>

// Tables as the server sends them and the cache file holds them: rows of the same columns, with numbers, texts and
// small lists.
inline std::string makeTables(size_t size) {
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

// The processor's time, so that other programs hardly count; the best of a few runs. What a run gives back ends outside
// the measured time.
template <class Call>
double bestMilliseconds(Call call) {
    double best = 1e9;
    for (int i = 0; i < 7; ++i) {
        std::clock_t start = std::clock();
        auto stop = [&] {
            double milliseconds = 1000.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
            best = std::min(best, milliseconds);
        };
        if constexpr (std::is_void_v<std::invoke_result_t<Call>>) {
            call();
            stop();
        } else {
            auto made = call();
            stop();
        }
    }
    return best;
}

inline size_t heapInUse() {
    struct mallinfo2 info = mallinfo2();
    return info.uordblks + info.hblkhd;
}

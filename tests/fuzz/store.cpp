#include <algorithm>
#include <cstdint>

#include "server/store/damaged_file.hpp"

// Whatever has become of a store and its log, looking for rows in them does no harm. The first byte says how many pages
// the store has; the log follows.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    std::string_view bytes(reinterpret_cast<const char*>(data), size);
    if (bytes.empty()) return 0;
    size_t end = std::min(size, 1 + data[0] * WriteAheadLog::pageSize);
    WriteAheadLog log{std::string(bytes.substr(end))};
    size_t cells = 0;
    DamagedFile(std::string(bytes.substr(1, end - 1)), log).forEachRow([&](int64_t, const auto& row) {
        for (const DamagedFile::Cell& cell : row)
            if (auto* text = std::get_if<std::string_view>(&cell)) cells += std::string(*text).size();
    });
    return cells > size * size;  // never: it only has all of them read
}

#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <variant>
#include <vector>

#include "server/store/write_ahead_log.hpp"

// Finds the rows in a SQLite file that SQLite refuses to read. It looks at each page by itself, so that a damaged one
// costs what stood in it and nothing else; which table a row belongs to, its reader must see from the cells. Any bytes
// are safe to read.
class DamagedFile {
public:
    // What `log` holds counts before what stands in the file. The log must live longer.
    DamagedFile(std::string bytes, const WriteAheadLog& log);
    DamagedFile(const DamagedFile&) = delete;

    using Cell = std::variant<std::monostate, int64_t, std::string_view>;
    // What was stored last comes first. The cells only live as long as the call.
    void forEachRow(const std::function<void(int64_t id, const std::vector<Cell>& cells)>& visit) const;

private:
    std::string _bytes;
    std::vector<std::string_view> _pages;                      // in the order in which they are looked at
    std::unordered_map<uint32_t, std::string_view> _byNumber;  // from 1 on
};

#include "server/store/damaged_file.hpp"

#include <optional>

// The format is described at sqlite.org/fileformat2.html. Rows stand in the leaves of a table's tree; one that does not
// fit into its page goes on in a chain of others.
namespace {
constexpr size_t pageSize = WriteAheadLog::pageSize, fileHeaderSize = 100;
constexpr unsigned char leafOfATable = 13;

// Reads on from a place in some bytes. What lies beyond their end makes it fail for good.
class ByteReader {
public:
    explicit ByteReader(std::string_view bytes, size_t at = 0) {
        at <= bytes.size() ? _rest = bytes.substr(at) : fail();
    }

    bool failed() const { return _failed; }
    bool done() const { return _rest.empty(); }

    std::string_view take(size_t count) {
        if (count > _rest.size()) return fail();
        std::string_view taken = _rest.substr(0, count);
        _rest.remove_prefix(count);
        return taken;
    }
    uint64_t number(size_t bytes) {
        uint64_t number = 0;
        for (char byte : take(bytes)) number = number << 8 | static_cast<unsigned char>(byte);
        return number;
    }
    int64_t signedNumber(size_t bytes) {
        size_t unused = 64 - 8 * bytes;
        return static_cast<int64_t>(number(bytes) << unused) >> unused;
    }
    // Seven bits in each byte, the highest first, and eight in a ninth.
    uint64_t shortened() {
        uint64_t result = 0;
        for (int i = 0; i < 8; ++i) {
            uint64_t byte = number(1);
            result = result << 7 | (byte & 0x7f);
            if (byte < 0x80) return result;
        }
        return result << 8 | number(1);
    }

private:
    std::string_view fail() {
        _failed = true;
        return _rest = {};
    }
    std::string_view _rest;
    bool _failed = false;
};

std::optional<DamagedFile::Cell> readCell(uint64_t kind, ByteReader& values) {
    constexpr size_t integerSizes[] = {0, 1, 2, 3, 4, 6, 8};
    constexpr uint64_t zero = 8, one = 9, firstText = 13;
    if (kind == 0) return DamagedFile::Cell();
    if (kind < std::size(integerSizes)) return values.signedNumber(integerSizes[kind]);
    if (kind == zero || kind == one) return static_cast<int64_t>(kind - zero);
    if (kind < firstText || kind % 2 == 0) return {};  // we store neither fractions nor plain bytes
    return values.take((kind - firstText) / 2);
}

// Empty when it is not well formed.
std::vector<DamagedFile::Cell> readCells(std::string_view row) {
    ByteReader start(row);
    uint64_t headerSize = start.shortened();
    if (start.failed() || headerSize > row.size()) return {};
    ByteReader kinds(row.substr(0, headerSize)), values(row, headerSize);
    kinds.shortened();
    std::vector<DamagedFile::Cell> cells;
    while (!kinds.done()) {
        std::optional<DamagedFile::Cell> cell = readCell(kinds.shortened(), values);
        if (!cell || kinds.failed() || values.failed()) return {};
        cells.push_back(*cell);
    }
    return values.done() ? cells : std::vector<DamagedFile::Cell>();
}

// How much of a row stands in its own page.
size_t sizeInPage(size_t whole) {
    constexpr size_t most = pageSize - 35, least = (pageSize - 12) * 32 / 255 - 23;
    if (whole <= most) return whole;
    size_t filling = least + (whole - least) % (pageSize - 4);
    return filling <= most ? filling : least;
}

// Shorter than it should be when a part of it is missing.
std::string readRow(ByteReader page, uint64_t size, const std::unordered_map<uint32_t, std::string_view>& pages) {
    if (size > pages.size() * pageSize) return {};
    std::string row(page.take(sizeInPage(size)));
    while (row.size() < size && !page.failed()) {
        auto next = pages.find(static_cast<uint32_t>(page.number(4)));
        if (next == pages.end()) break;
        page = ByteReader(next->second);  // begins with the number of the one after it
        row += next->second.substr(4, size - row.size());
    }
    return row;
}
}  // namespace

DamagedFile::DamagedFile(std::string bytes, const WriteAheadLog& log) : _bytes(std::move(bytes)) {
    for (const WriteAheadLog::Page& page : log.pages())
        if (_byNumber.emplace(page.number, page.bytes).second) _pages.push_back(page.bytes);
    size_t count = log.pageCount() ? log.pageCount() : _bytes.size() / pageSize;
    for (size_t i = 0; i < count && (i + 1) * pageSize <= _bytes.size(); ++i) {
        std::string_view page = std::string_view(_bytes).substr(i * pageSize, pageSize);
        if (_byNumber.emplace(static_cast<uint32_t>(i + 1), page).second) _pages.push_back(page);
    }
}

void DamagedFile::forEachRow(const std::function<void(int64_t id, const std::vector<Cell>& cells)>& visit) const {
    auto first = _byNumber.find(1);
    for (std::string_view page : _pages) {
        bool isFirst = first != _byNumber.end() && page.data() == first->second.data();
        ByteReader header(page, isFirst ? fileHeaderSize : 0);
        if (header.number(1) != leafOfATable) continue;
        header.take(2);
        uint64_t count = header.number(2);
        header.take(3);
        for (; count > 0 && !header.failed(); --count) {
            ByteReader start(page, header.number(2));
            uint64_t size = start.shortened();
            auto id = static_cast<int64_t>(start.shortened());
            std::string row = readRow(start, size, _byNumber);
            if (row.size() != size) continue;
            if (std::vector<Cell> cells = readCells(row); !cells.empty()) visit(id, cells);
        }
    }
}

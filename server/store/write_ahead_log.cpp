#include "server/store/write_ahead_log.hpp"

#include <algorithm>
#include <cstring>
#include <set>

// A header of 32 bytes; then a frame for each page: its number, the size of the database when this page ends a
// transaction, and the "salt" that all frames share which were written since the log last began anew. Older ones may
// follow. Each frame ends its header with sums over all before it; since they are written down, the next frame can be
// tested also when this one is damaged.
namespace {
constexpr size_t headerSize = 32, frameHeaderSize = 24, frameSize = frameHeaderSize + WriteAheadLog::pageSize;

struct Sums {
    uint32_t first = 0, second = 0;
    bool operator==(const Sums&) const = default;

    Sums with(std::string_view bytes) const {
        Sums sums = *this;
        for (; bytes.size() >= 8; bytes.remove_prefix(8)) {
            uint32_t words[2];
            std::memcpy(words, bytes.data(), sizeof words);
            sums.first += words[0] + sums.second;
            sums.second += words[1] + sums.first;
        }
        return sums;
    }
};

uint32_t numberAt(std::string_view bytes, size_t at) {
    uint32_t number = 0;
    for (size_t i = at; i < at + 4; ++i) number = number << 8 | static_cast<unsigned char>(bytes[i]);
    return number;
}

Sums sumsAt(std::string_view bytes, size_t at) {
    return {numberAt(bytes, at), numberAt(bytes, at + 4)};
}

struct FrameBytes {
    std::string_view all;

    uint32_t page() const { return numberAt(all, 0); }
    uint32_t sizeAfterCommit() const { return numberAt(all, 4); }  // 0: more of the transaction follows
    std::string_view salt() const { return all.substr(8, 8); }
    Sums writtenSums() const { return sumsAt(all, 16); }
    Sums sumsAfter(const Sums& before) const { return before.with(all.substr(0, 8)).with(all.substr(frameHeaderSize)); }
    // The first half of the salt counts how often the log has begun anew.
    bool olderThan(std::string_view salt) const {
        uint32_t age = numberAt(salt, 0) - numberAt(all, 8);
        return age > 0 && age < 1'000'000;
    }
};

// That of the header, unless the damage has hit it.
std::string_view findSalt(std::string_view header, const std::vector<FrameBytes>& frames) {
    std::vector<std::string_view> salts{header.substr(16, 8)};
    for (size_t i = 0; i < std::min<size_t>(frames.size(), 3); ++i) salts.push_back(frames[i].salt());
    auto twice = std::ranges::find_if(salts, [&](auto& salt) { return std::ranges::count(salts, salt) > 1; });
    return twice == salts.end() ? salts[0] : *twice;
}

enum class Condition { Sound, SumsDamaged, Damaged };

// A frame follows from the one before it: from its sums as they are written or, if just these are damaged, as they
// should be.
std::vector<Condition> examine(std::string_view header, const std::vector<FrameBytes>& frames) {
    std::vector<Condition> found;
    Sums written = sumsAt(header, 24), due = Sums().with(header.substr(0, 24));
    for (const FrameBytes& frame : frames) {
        Sums sums = frame.writtenSums(), fromDue = frame.sumsAfter(due);
        if (sums == fromDue && written != due && !found.empty()) found.back() = Condition::SumsDamaged;
        bool follows = sums == fromDue || sums == frame.sumsAfter(written);
        found.push_back(follows ? Condition::Sound : Condition::Damaged);
        written = sums;
        due = follows ? sums : fromDue;
    }
    return found;
}
}  // namespace

WriteAheadLog::WriteAheadLog(std::string bytes) : _bytes(std::move(bytes)) {
    std::string_view all = _bytes;
    std::vector<FrameBytes> frames;
    for (size_t at = headerSize; at + frameSize <= all.size(); at += frameSize)
        frames.push_back({all.substr(at, frameSize)});
    if (frames.empty()) {
        if (!all.empty()) _state = State::EndLost;
        return;
    }
    std::string_view header = all.substr(0, headerSize), salt = findSalt(header, frames);
    auto isNew = [&](const FrameBytes& frame) { return frame.salt() == salt; };
    auto end = std::find_if(frames.rbegin(), frames.rend(), isNew).base();
    bool breaksOff = (all.size() - headerSize) % frameSize != 0;
    bool endIsHurt = end == frames.end() ? breaksOff : !end->olderThan(salt);
    frames.erase(end, frames.end());

    std::vector<Condition> conditions = examine(header, frames);
    bool hurt = sumsAt(header, 24) != Sums().with(header.substr(0, 24)), whole = true;
    size_t kept = 0;
    for (size_t i = 0; i < frames.size(); ++i) {
        bool readable = conditions[i] != Condition::Damaged;
        _frames.push_back({{frames[i].page(), frames[i].all.substr(frameHeaderSize)}, readable});
        hurt = hurt || conditions[i] == Condition::SumsDamaged;
        whole = whole && readable;
        if (frames[i].sizeAfterCommit() == 0) continue;
        if (whole) {
            kept = i + 1;
            _pageCount = frames[i].sizeAfterCommit();
            if (hurt) _state = State::Damaged;
        }
        hurt = hurt || !whole;
        whole = true;
    }
    if (_state == State::Whole && (hurt || !whole || endIsHurt || kept < frames.size())) _state = State::EndLost;
    _frames.resize(kept);
}

std::vector<WriteAheadLog::Page> WriteAheadLog::pages() const {
    std::vector<Page> found;
    std::set<uint32_t> known;
    for (auto frame = _frames.rbegin(); frame != _frames.rend(); ++frame)
        if (frame->readable && frame->page.number <= _pageCount && known.insert(frame->page.number).second)
            found.push_back(frame->page);
    return found;
}

#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// The log of a SQLite file ("-wal"): pages that were stored, but not yet carried over into the file. SQLite reads it up
// to the first damaged place and drops the rest without a word. This one tells what is wrong, and reads past it.
class WriteAheadLog {
public:
    static constexpr size_t pageSize = 4096;  // of all our files

    explicit WriteAheadLog(std::string bytes);  // empty when there is none
    WriteAheadLog(const WriteAheadLog&) = delete;

    enum class State {
        Whole,
        EndLost,  // It breaks off. A power cut does that to the last transaction, before anybody is told of it.
        Damaged,
    };
    State state() const { return _state; }

    struct Page {
        uint32_t number;
        std::string_view bytes;
    };
    // The newest readable version of each, beginning with what was stored last.
    std::vector<Page> pages() const;
    uint32_t pageCount() const { return _pageCount; }  // of the whole database; 0 when the log doesn't say

private:
    struct Frame {
        Page page;
        bool readable;
    };
    std::string _bytes;
    std::vector<Frame> _frames;  // of all transactions but a last one that is not whole
    uint32_t _pageCount = 0;
    State _state = State::Whole;
};

#pragma once

#include <vector>

#include "base/value/value.hpp"

// The lobby's books, cut into shelves, as the keys of their templates; and the book at which the lobby opens: the first
// that the player has not seen restored, else the last.
struct BookBatches {
    // From the lobby's data: "story_book_prefabs" and "story_book_pure_prefabs" are the parents of rows in "prefabs",
    // which correspond by position; "coming_soon_book_prefabs" close the last shelf. `size` 0: one shelf for all.
    BookBatches(const Map& data, int32_t size);

    // A book that was seen restored comes in its pure version.
    std::vector<Text> keysOf(int batch) const;
    int count() const { return static_cast<int>(_batches.size()); }

    int activeBatchId = 0, activeBookId = 0;

private:
    struct Entry {
        Text key, pureKey;
        int32_t story = 0;  // its recipe; 0 for one that is still to come
    };
    std::vector<std::vector<Entry>> _batches;
};

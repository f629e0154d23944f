/*
 * Sorts the books into batches once, on construction, and finds where to begin. Rows of "prefabs"
 * give the keys, a book's template gives its story, and the player's row for that story tells
 * whether it was seen restored. keysOf asks this anew, so a shelf filled later shows the present
 * state.
 */
#include "lobby/hub/book_batches.hpp"

#include "base/value/convert.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "features/decorating/tree/recipes.hpp"

namespace {
std::vector<Text> activeKeysBelow(const Value& parent) {
    std::vector<Text> keys;
    // A parent that does not convert equals no row's number, and the list stays empty.
    std::optional<int32_t> id = Convert::integer32(parent);
    for (TypeRow& row : TypeSelect::Select("prefabs"))
        if (row.hasColumn("parent_node") && row.getInt("parent_node") == id &&
            (!row.hasColumn("active") || row.getBool("active")))
            keys.push_back(row.getString("key"));
    return keys;
}

bool seenRestored(int32_t story) {
    TabulonRowPtr mine = Recipes::playerRow(story);
    return mine->getInt("crafts") > 0 && mine->getInt("cleanse_seen") == 1;
}
}  // namespace

BookBatches::BookBatches(const Map& data, int32_t size) : _batches(1) {
    auto makeRoom = [&] {
        // Asked before adding, so no shelf is left empty: seven books at size 3 make 3, 3 and 1.
        if (size > 0 && std::ssize(_batches.back()) == size) _batches.emplace_back();
    };

    std::vector<Text> books = activeKeysBelow(data["story_book_prefabs"]);
    std::vector<Text> pure = activeKeysBelow(data["story_book_pure_prefabs"]);
    bool chosen = false;
    for (size_t i = 0; i < books.size(); ++i) {
        int32_t story = Convert::integer32(Helpers::PrefabGet(books[i], "crafting_node")).value_or(0);
        makeRoom();
        _batches.back().push_back({books[i], i < pure.size() ? pure[i] : books[i], story});
        // The ids move along until an unseen book is found. With size 3 and four seen, the fifth
        // gives batch 1, book 1.
        if (chosen) continue;
        activeBatchId = count() - 1;
        activeBookId = static_cast<int>(_batches.back().size()) - 1;
        chosen = !seenRestored(story);
    }

    const List* comingSoon = data["coming_soon_book_prefabs"].ifList();
    if (!comingSoon || comingSoon->empty()) return;
    // Asked once for all of them, so the last shelf may outgrow `size`.
    makeRoom();
    for (const Value& key : *comingSoon) _batches.back().push_back({key.text(), {}, 0});
}

std::vector<Text> BookBatches::keysOf(int batch) const {
    std::vector<Text> keys;
    for (const Entry& entry : _batches.at(static_cast<size_t>(batch)))
        keys.push_back(entry.story && seenRestored(entry.story) ? entry.pureKey : entry.key);
    return keys;
}

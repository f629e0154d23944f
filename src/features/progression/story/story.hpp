#pragma once

#include <algorithm>
#include <optional>
#include <vector>

#include "base/life/event.hpp"
#include "data/types/type_row.hpp"

// One of the library's books: its chapters, how far the player has restored it, and where its pictures lie. It reads
// the table "crafting_recipes" and the player's rows as they are now, and changes nothing. Chapters are numbered
// from 1.
class Story {
public:
    static std::optional<Story> find(int32_t recipeId);  // by its own recipe or one of its chapters'
    static std::vector<Story> all();                     // in the order of the shelf

    const TypeRowPtr& row() const { return _row; }
    int32_t id() const { return _row->id(); }
    int32_t number() const { return _row->getInt("node_sequence"); }
    Text key() const { return _row->getString("story"); }  // "paper_sea"
    Text acronym() const { return _row->getString("acronym"); }
    Text title() const { return _row->getString("name"); }
    Text heroName() const { return _row->getString("hero"); }
    std::optional<Story> next() const;

    std::vector<TypeRowPtr> chapters() const;
    int32_t inkAtEndOf(int32_t chapter) const;  // counted from the story's beginning; 0 for chapter 0

    // The player's.
    int32_t ink() const;
    float share(int32_t chapter) const { return share(chapter, ink()); }  // 0 to 1
    float share(int32_t chapter, int32_t ink) const;
    // What drops and bars show of it. They look full before they are, so the last bit waits for a full chapter.
    static float inDrop(float share) { return share < 1 ? std::min(share, 0.65f) : 1; }
    static float inBar(float share) { return share < 1 ? std::min(share, 0.97f) : 1; }
    int32_t currentChapter() const;  // the first that is not restored, or the last
    bool isRestored() const;

    // Pictures, for `Helpers::SetContent`. All but the cover lie in packs and come when those are loaded.
    Text cover() const;
    Text background() const { return inPack("core", "Background"); }
    // What the background lacks until the story's end, such as a clock, to lie over it; empty when that is nothing.
    Text comeback() const;
    Text softBackground() const { return inPack("core", "Background-soft"); }  // blurred, to lie behind things
    Text chapterPicture(int32_t chapter) const { return inPack("book", "Chapter" + std::to_string(chapter)); }
    // Templates, for `Helpers::CreateSceneObject`: a puppet of 640 x 860 with its `AnimationSequenceSkeleton`.
    Text hero() const { return inPack("core", "Character"); }
    Text villain() const { return inPack("lobby", "Villain"); }
    Text playlist() const;  // needs its pack loaded

    // Fetches all its packs and calls back, also when one did not come. Those of an older story may make room.
    void load(Action done = {}) const;

private:
    explicit Story(TypeRowPtr row) : _row(std::move(row)) {}
    std::string pack(std::string_view part) const;
    Text inPack(std::string_view part, const std::string& name) const;

    TypeRowPtr _row;
};

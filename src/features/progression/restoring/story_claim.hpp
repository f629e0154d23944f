#pragma once

#include <map>
#include <memory>

#include "data/ml/tabulon_ml.hpp"
#include "features/progression/story/story.hpp"

// Asks the server for all that a story's ink has earned and is not paid yet: its chapters, their bookmarks, the story
// itself. It needs no screen and goes on when the book is closed. What a game that was ended early has left is made
// good when the lobby opens, or by the next round.
class StoryClaim : public std::enable_shared_from_this<StoryClaim> {
public:
    // With the ids of the chapters' tracks. While one for that story is still on its way, it is that one.
    static std::shared_ptr<StoryClaim> send(const Story& story, const std::vector<int32_t>& tracks);
    static bool finishes(const Story& story);  // its ink is complete, and it is not restored yet
    // A round that was left or cut off has filled a chapter, or earned what a restored story pays on.
    static bool isLeftOver(const Story& story);

    explicit StoryClaim(Story story) : _story(std::move(story)), _firstChapter(_story.currentChapter()) {}

    void whenAnswered(Action call);                         // at once when it is
    int32_t firstChapter() const { return _firstChapter; }  // that was open as it was sent

    // What the server has paid so far.
    TabulonMLPtr payoutOf(int32_t recipe) const;  // of a chapter or the story
    TabulonMLPtr milestonePayouts() const;        // of all bookmarks, and past the story's end
    TabulonMLPtr wholePayout() const;

private:
    void claimTrack(int32_t id);
    void craft(std::vector<TypeRowPtr> recipes);
    void answered();

    Story _story;
    int32_t _firstChapter;
    std::map<int32_t, TabulonMLPtr> _chapterPayouts, _trackPayouts;
    int _open = 1;
    std::vector<Action> _waiting;
};

// The ink of the round on the open screen, as the server has counted it into the story; 0 without a round.
int32_t inkOfRound();
int32_t itemsOfRound();  // the part of it that lay on the cards

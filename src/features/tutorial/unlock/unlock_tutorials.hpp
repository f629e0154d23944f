#pragma once

#include <deque>

#include "features/tutorial/run/tutorial.hpp"

// Introduces what has newly opened: waits until the server has answered all unlocks, then plays those of some tutorials
// whose time has come, one after the other. Of what the player has found by himself he hears no more, but he gets what
// the tutorial pays. What is left lapses with it, and so does the one that plays.
class UnlockTutorials : public Tracked {
public:
    ~UnlockTutorials() override;

    static List usual();  // the setting "post_game_unlocks"
    void play(const List& tutorialKeys, Action done);

    // Another of the usual ones is due after this one, which is named by its id.
    static bool goOnAfter(int32_t tutorialId);
    // For a dialog of theirs that goes: its veil goes softly, or stays until the next one has come.
    static void leaveDusk(Object& dialog, Object& veil);

private:
    void tryNextUnlock();
    void checkFeatureUnlock(const Text& key);

    std::deque<Text> _keys;
    Action _callback;
    Zolvane::Tutorial::TutorialPtr _playing;
};

#pragma once

#include "features/tutorial/run/tutorial.hpp"

// Starts the tutorials of the table "tutorials" when their time has come. Several rows with one "key_name" are variants
// of one tutorial: the first whose requirement is met is played. A test group may get variants of its own.
class MonoModal;

namespace Helpers {
// None, with a log line, when there is no such tutorial.
Zolvane::Tutorial::TutorialPtr TutorialCreate(const Text& tutorialName, int32_t variant = -1,
                                              bool autoCreatePath = true);

// By its key or, without one, by its file's name. Of a key whose variants all wait, the first.
TypeRowPtr TutorialRow(const Text& keyName, const Text& assetName = {});
bool TutorialAvailable(const Text& keyName, const Text& assetName = {});
bool TutorialAvailable(const TypeRowPtr& row);
bool TutorialAvailable(int32_t id);
inline bool TutorialAvailableFromKey(const Text& tutorialKey) {
    return TutorialAvailable(tutorialKey);
}
bool TutorialsAvailable(const List& assetNames);
bool TutorialWasSeen(const Text& keyName);
List TutorialsOf(const MonoModal& dialog);  // those that its row in "prefabs" names, by their files

// Plays one tutorial at most. One of the two actions runs, unless the tutorial is killed.
void TriggerTutorialWithKey(const Text& tutorialKey, std::function<void()> onNoTutorialAvailable = {},
                            std::function<void(bool success)> afterTutorialCallback = {});
void TriggerTutorials(const List& assetNames, std::function<void()> onNoTutorialAvailable = {},
                      std::function<void(bool success)> afterTutorialCallback = {});
}  // namespace Helpers

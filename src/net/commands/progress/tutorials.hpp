#pragma once

#include "net/commands/server_command.hpp"

// What the player has learnt, and what that opens for him.
namespace ServerBase {
inline const Command<Text, Text> TutorialSeen2("TutorialSeen2", {"tutorial", "key"});
inline const Command<Text, int32_t, int32_t> TutorialStep("TutorialStep", {"tutorial", "step", "variant"},
                                                          Way::AtOnceAlone);
inline const Command<Text, Text> TutorialStart("TutorialStart", {"tutorial", "key"}, Way::AtOnceAlone);
inline const Command<Text> FeatureUnlocksSetFeatureUnlocked("FeatureUnlocksSetFeatureUnlocked", {"featureUnlockId"});

// Today's game never sends these.
inline const Command<Text, Text, Text> TutorialSetFlag("TutorialSetFlag", {"tutorialKey", "flag", "value"},
                                                       Way::AtOnceAlone);
}  // namespace ServerBase

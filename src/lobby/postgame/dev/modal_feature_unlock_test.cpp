/*
 * Waits for the main queue to complete, then closes itself and hands over to what the player is to
 * see. Tutorials listed in the settings go first if they are available; otherwise the keys of the
 * chosen feature are forced upon the unlock dialog and that is opened.
 */
#include "lobby/postgame/dev/modal_feature_unlock_test.hpp"

#include "common/settings/settings.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/screens/context.hpp"
#include "lobby/postgame/steps/post_game_step_feature_unlocks.hpp"
#include "lobby/queue/main_queue.hpp"

using UnlockTest = ModalFeatureUnlockTest;

const ClassInfo UnlockTest::info("ModalFeatureUnlockTest", &MonoModal::info, makes<UnlockTest>(),
                                 {field("_feature", &UnlockTest::_feature)});

namespace {
using enum UnlockTest::Feature;
const EnumNames<UnlockTest::Feature> features("ModalFeatureUnlockTest.Feature",
                                              {{"Minigame", Minigame},
                                               {"Puzzle", Puzzle},
                                               {"SuperCardBoost", SuperCardBoost},
                                               {"MegaCardBoost", MegaCardBoost},
                                               {"EpicCardBoost", EpicCardBoost},
                                               {"LegendaryCardBoost", LegendaryCardBoost},
                                               {"Clubs", Clubs},
                                               {"Events", Events},
                                               {"All", All}});

// In the order of the features.
constexpr const char* unlockKeys[] = {
    "tutorialMiniGameUnlockProgression",       "tutorialPuzzleUnlockProgression",
    "tutorialSuperCardBoostUnlockProgression", "tutorialMegaCardBoostUnlockProgression",
    "tutorialEpicCardBoostUnlockProgression",  "tutorialLegendaryCardBoostUnlockProgression",
    "tutorialClubUnlockProgression",           "tutorialEventsUnlockProgression"};

// Passes no initialization, so the authored feature decides what is played.
const DialogSample unlockTestSample("modal_feature_unlock_test",
                                    [] { UnlockTest::Make({}, "modal_feature_unlock_test"); });
}  // namespace

void UnlockTest::Make(Step<UnlockTest> initialization, const Text& key) {
    MonoModal::Make<UnlockTest>(std::move(initialization), key);
}

void UnlockTest::make() {
    MonoModal::make();
    auto* queue = Context::Get<MainQueue>();
    // A queue that has already completed may not announce it again, so waiting for it could last
    // forever; without a queue there is nothing to wait for either.
    if (!queue || queue->completed()) return setUp();
    queue->onQueueComplete.add(this, &UnlockTest::setUp);
}

void UnlockTest::setUp() {
    constexpr int32_t lobbyTutorials = 487;
    close();
    List first = Helpers::settingList(lobbyTutorials).value_or(List());
    // A missing setting counts as an empty list. If these tutorials start, the unlock dialog is
    // not opened in this run.
    if (!first.empty() && Helpers::TutorialsAvailable(first)) return Helpers::TriggerTutorials(first);
    List keys;
    // The index stands for the value of the feature, so a new one needs the same place in the enum
    // and in unlockKeys, ahead of All. Clubs is 6 and picks only the seventh key; All is 8,
    // matches no index and is tested by itself, which adds all eight.
    for (size_t feature = 0; feature < std::size(unlockKeys); ++feature)
        if (_feature == All || feature == static_cast<size_t>(_feature)) keys.add(unlockKeys[feature]);
    *ModalPostGameFeatureUnlocks::forcedUnlocks = keys;
    // The dialog gets its keys through forcedUnlocks and not as an argument, so they have to be
    // set before it is made.
    ModalPostGameFeatureUnlocks::Make({}, "modal_postgame_feature_unlocks_progression");
}

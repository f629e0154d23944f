#pragma once

#include "framework/dialogs/mono_modal.hpp"

// For developers: plays the introduction of a feature once more, as soon as the lobby's queue is through. It shows
// nothing itself, and goes when it has set that off.
class ModalFeatureUnlockTest : public MonoModal {
    REGISTERED_CLASS
public:
    enum class Feature : uint8_t {
        Minigame,
        Puzzle,
        SuperCardBoost,
        MegaCardBoost,
        EpicCardBoost,
        LegendaryCardBoost,
        Clubs,
        Events,
        All
    };

    static void Make(Step<ModalFeatureUnlockTest> initialization, const Text& key);
    void make() override;

private:
    void setUp();

    Feature _feature = Feature::All;  // authored
};

#pragma once

#include "common/audio/clip_field.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "engine/motion/sequence.hpp"
#include "sync/conversion/modal_items_converted.hpp"

class RainbowStage;

// Base of the celebrations that a tutorial shows when a part of the game opens. It waits for `_complete`, which comes
// with the player's tap; then the dialog closes by itself.
class UnlockCelebration : public ModalItemsConverted {
    REGISTERED_CLASS
public:
    void tapClose();
    void processInput() override { tapClose(); }

protected:
    bool complete() const { return _complete; }

    Ref<Object> _dimmer, _confettiHolder;  // authored
    SoundClipPtr _sound;
    TabulonMLPtr _payout;

private:
    bool _complete = false;
};

// When the events open: a crown comes down under the rainbow. Opening it counts as having seen the tutorial. It leads
// to the event, or later, or on to what else has opened.
class ModalEventsUnlocked : public UnlockCelebration {
    REGISTERED_CLASS
public:
    static void Make(TabulonMLPtr zml, Action callback, Step<ModalEventsUnlocked> initialization, const Text& key);
    static void MakeTutorial(int32_t prefabId);  // for tutorials, by the id of its row in "prefabs"
    using ModalItemsConverted::init;
    ModalEventsUnlocked& init(TabulonMLPtr zml, Action callback);

    void make() override;
    void close() override;
    void tapOpen();
    void tapLater();
    void processInput() override { _next->active() ? tapClose() : tapLater(); }

private:
    void startSequence();

    // Authored.
    Ref<RainbowStage> _stage;
    Ref<Object> _titleScreen, _crown, _lead, _next;

    Action _closeCallback;  // just before it closes
};

// When something smaller opens, such as a brighter light: a picture in a rain of confetti.
class ModalFeatureUnlocked : public UnlockCelebration {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalFeatureUnlocked> initialization, const Text& key);
    static void tutorialFeatureModal(int32_t tutorialId);  // what the tutorial's row names as "tutorial_modal", if any

    void setupAndStart(int32_t tutorialId);
    void startSequence();

private:
    std::vector<Colour> _colorList;  // authored
};

#pragma once

#include "features/tutorial/guides/spotlight.hpp"
#include "features/tutorial/guides/target.hpp"
#include "features/tutorial/run/tutorial_step.hpp"

namespace Zolvane::Tutorial {
class SharedTutorialBlock;
class TutorialArrow;

// The step that leads the player through some taps: a hand flies to each target, the rest of the screen goes dark or
// keeps still, and the next one comes when he has tapped it. A target that comes later is waited for, and one that goes
// away is looked for again.
class Tapigator : public TutorialStep {
    REGISTERED_CLASS
public:
    enum class ClearingMode : uint8_t { Retain, Clear };
    enum class StartPosition : uint8_t {
        BottomLeft,
        BottomMiddle,
        BottomRight,
        MiddleLeft,
        Middle,
        MiddleRight,
        TopLeft,
        TopMiddle,
        TopRight,
        OnTarget
    };
    struct TapigatorStep : GuideTarget {
        bool useTapigator = true;
        bool mayBeGone = false;  // what the player may have tapped long ago; then it is passed over
        bool autoTap = false;    // the tap counts by itself after `autoTapTime`
        float autoTapTime = 0;
        bool setTutorialBlock = true;  // of the first tap: off, the player is free during the whole guide
    };

    static bool Tapigating();        // such a step runs
    static Object* CurrentTarget();  // what the player is to tap now, or none
    bool guides() const override { return true; }
    Text getTypeName() const override { return "Tapigator"; }

private:
    void play(Action callback, int step) override;
    bool setup();
    Vec2 getStartPosition() const;
    void doNext();
    bool leavesFree(const TapigatorStep& tap) const;  // to tap something else
    void point(const TapigatorStep& tap, Object& target);
    void watch(int framesGone = 0);
    void onTapped();
    void goOn();
    void endTap();
    void finish();
    void cleanUp() override;
    void onTutorialEnded() override;

    Text arrowTemplate = "shared/tutorialHand";
    StartPosition startPosition = StartPosition::BottomLeft;
    std::vector<TapigatorStep> steps;
    ClearingMode clearingMode = ClearingMode::Retain;

    Ref<SharedTutorialBlock> _block;
    Ref<TutorialArrow> _arrow;
    size_t currentStep = 0;
    std::unique_ptr<Spotlight> _shown;  // while a tap is awaited; what waits for that tap lapses with it
    Dim _dim;
};
}  // namespace Zolvane::Tutorial
template <>
struct ConvertType<Zolvane::Tutorial::Tapigator::TapigatorStep>
    : ConvertStruct<Zolvane::Tutorial::Tapigator::TapigatorStep> {};

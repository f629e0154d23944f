#pragma once

#include "features/tutorial/guides/spotlight.hpp"
#include "features/tutorial/guides/target.hpp"
#include "features/tutorial/run/tutorial_step.hpp"

namespace Zolvane::Tutorial {
class SharedTutorialBlock;

// The step that shows something above the darkened screen and leaves it so for the steps after it, which talk about it.
// Another one with the clearing mode "Clear" takes it back; the end of the tutorial does so, too.
class BringForward : public TutorialStep {
    REGISTERED_CLASS
public:
    enum class ClearingMode : uint8_t { Retain, Clear };
    struct BringForwardStep : GuideTarget {
        Text parentString;  // where it stands; it never leaves that place
    };

    static bool Tapigating();  // such a step runs
    bool guides() const override { return true; }
    Text getTypeName() const override { return "BringForward"; }

private:
    void play(Action callback, int step) override;
    void doNext();
    void show(const BringForwardStep& step, Object& target);
    void finish();
    void cleanUp() override;
    void onTutorialEnded() override { takeBackTargets(); }
    void takeBackTargets();

    std::vector<BringForwardStep> steps;
    ClearingMode clearingMode = ClearingMode::Retain;

    Ref<SharedTutorialBlock> _block;
    size_t currentStep = 0;
    Dim _dim;
    std::vector<std::unique_ptr<Spotlight>> _shown;
};
}  // namespace Zolvane::Tutorial
template <>
struct ConvertType<Zolvane::Tutorial::BringForward::BringForwardStep>
    : ConvertStruct<Zolvane::Tutorial::BringForward::BringForwardStep> {};

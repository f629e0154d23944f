#pragma once

#include "common/audio/clip_field.hpp"
#include "features/passes/bingopass/bingo_pass.hpp"
#include "framework/lists/mono_tray2.hpp"

class ChickletSeasonsPassTargetFinal;
class MLDisplay;
class ModalBingoPassV2;
class RewardMilestonePolishingTextTween;
class ScrollView;

// The rewards tab of the Story Pass: a column for each step, and after them the prize that repeats. Columns are equally
// wide and made when they come into view, so a pass of any length opens at once. At the window's edges wait the ways
// back to the present step and on to the last prize.
class BingoPassTrack : public Component {
    REGISTERED_CLASS
public:
    void show(const BingoPass& pass, ModalBingoPassV2& modal);  // each time the tab is chosen

    void tapCurrentProgressButton() { scrollToProgress(1); }
    void tapFinalButton();
    void updateAnchors();

private:
    void populate(const BingoPass& pass);
    void layOut();
    void makeStep(size_t index);
    template <class C>
    C& addAt(MonoTray2& tray, size_t index);
    void handleProgress();
    void positionCCShop(double seconds);
    void scrollToProgress(double seconds);
    void scrollTo(float x, double seconds);
    size_t nextStep() const;  // the first that is not reached; beyond the last when all are
    float middleOf(size_t step) const { return _firstStep + static_cast<float>(step) * _stepWidth; }

    // Authored.
    Ref<ScrollView> _scroller;
    Ref<MonoTray2> _rewardTray, _progressBarTray, _milestoneIconTray;  // one above the other
    Ref<ChickletSeasonsPassTargetFinal> _loopingReward;
    Ref<Object> _welcomeArea, _advanceTier, _currentProgressArea, _finalRewardArea;
    Ref<MLDisplay> _advanceTierPrice;
    Ref<RewardMilestonePolishingTextTween> _currentProgressText;
    Ref<Image> _finalRewardImage;
    SoundClipPtr _scrollJumpSfx;
    float _stepWidth = 264;

    std::optional<BingoPass> _pass;
    Ref<ModalBingoPassV2> _modal;
    std::vector<PairedMilestone> _pairedMilestones;
    std::vector<bool> _made;
    float _firstStep = 0;   // its middle
    size_t _shownStep = 0;  // beside which the price stands
};

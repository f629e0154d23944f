#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/draw/material.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/template/template.hpp"
#include "features/decorating/progress/shared_crafting_progress.hpp"

class GlintSparkleAnimation;
class Label;
class MLDisplay;
class Particles;
class SharedTimerDisplay;

// The header of the decorating dialog: the name of the room or area in view, how far it is, what it pays when it is
// finished, and how long the season lasts.
class SharedVovudiVevovProgress : public SharedCraftingProgress1 {
    REGISTERED_CLASS
public:
    void init(NodeType nType, const CraftingNode& node, bool isPremium, ProgressCraftingLiveOperation& op) override;
    void updateContent(const CraftingNode& area, bool premium);  // hops up, and comes back with that area
    void setInfo() override;
    void onCraftAnimation() override;

    void completeBar(Filling tween);
    void resetBar();
    void showCaseComplete(bool complete) { _showcaseComplete = complete; }

private:
    class StateArea;
    class StateRoom;

    void reqMLProgress(TabulonML& expression) override;
    void setDefaultAssets() override;
    void setPremiumAssets() override;
    void showRewards();

    Ref<Image> _fillbar;
    MaterialPtr _premiumMat, _defaultMat;
    Ref<Label> _title;
    Ref<MLDisplay> _display, _displayRoom;
    Ref<Particles> _confettiEffect;
    Ref<GlintSparkleAnimation> _glintSparkle;
    SoundClipPtr _glintAudio;
    Ref<SharedTimerDisplay> _timer;
    Ref<MonoStateMachine> _rewardStateMachine;
    TemplateRef _chickletDefaultBase, _chickletPremiumBase;

    bool _showcaseComplete = false;
    Sequence _hop;
};

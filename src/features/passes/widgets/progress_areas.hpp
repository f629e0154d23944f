#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/template/template.hpp"
#include "features/passes/track/reward_milestones.hpp"
#include "framework/lists/mono_chicklet.hpp"

class CanvasGroup;
class Image;
class Label;
class LayoutElement;
class LayoutGroup;
class MonoTray2;
class PolishingTextTween;

// One bar towards one target of a track. Without its picture it shows nothing and moves nothing.
class ChickletProgressFill : public MonoChicklet {
    REGISTERED_CLASS
public:
    static ChickletProgressFill* Make();
    ChickletProgressFill* make() { return this; }
    void init(int32_t rewardMilestonesTypeId, const TypeRowPtr& milestoneType);

    // The whole way to the target, or with `checkPrevious` only the stretch from the target before.
    void handleProgressCustom(int32_t customProgressValue, bool checkPrevious);
    std::optional<Tween> handleProgressCustomAnim(int32_t customProgressValue, double duration);  // the whole way

    bool isCompleted(int32_t amount) const { return amount >= _milestone->target(); }
    bool isFilled() const { return fillAmount() >= 1; }
    float fillAmount() const;

private:
    Ref<Image> _fillBar;
    RewardMilestonesPtr _rm;
    std::optional<Milestone> _milestone;
};

// What leads up to one target in the row of an event's rewards: the item, a bar, and "455/500". It can fold away.
class ChickletProgressArea2 : public MonoChicklet {
    REGISTERED_CLASS
public:
    void setMilestone(int32_t target, int32_t current, int32_t milestoneId, const TypeRowPtr& row);
    void setCurrencyImage(const Text& path);
    int32_t target() const { return _target; }
    bool isComplete(int32_t amount) const { return amount >= _target; }
    Object* overlayParent() const { return _overLayParent.get(); }

    void setUpFill(int32_t amount) { _fill->handleProgressCustom(amount, false); }
    void updateCurrentText(int32_t amount);
    Sequence animateFill(int32_t amount);
    void setLayoutGroupPadding();  // as the first in its row
    void reset(double speed);

private:
    // Authored.
    Ref<ChickletProgressFill> _fill;
    Ref<PolishingTextTween> _textTween;
    Ref<Label> _textTarget;
    Ref<Image> _currencyImage;
    SoundClipPtr _tweenSound;
    Ref<Object> _overLayParent;
    Ref<LayoutGroup> _progressBarLayoutGroup;
    Ref<LayoutElement> _progressBarLayoutElement, _maskLayoutElement;  // the second may be none
    Ref<CanvasGroup> _canvasItemArea;
    float layoutGroupPadding = 10;

    int32_t _target = 0;
};

// A row of such bars, one for each target of a tier, with one number for all.
class ChickletProgressArea : public MonoChicklet {
    REGISTERED_CLASS
public:
    ChickletProgressFill* addFill(size_t tierIndex, int32_t target, int32_t current);  // tiers count from 1
    void setCurrencyImage(const Text& path);
    void setUpFill(int32_t amount);
    Sequence animateFill(int32_t amount);
    Tween animateText(int32_t amount);  // up to the last target
    Tween setTextCanvas(bool set);
    bool isComplete(int32_t amount) const;

private:
    std::vector<ChickletProgressFill*> fills() const;

    // Authored.
    Ref<MonoTray2> _progressGrid2;
    std::vector<TemplateRef> _tierChicklets;
    Ref<PolishingTextTween> _textTween;
    Ref<Image> _currencyImage;
    SoundClipPtr _tweenSound;

    int32_t _target = 0;
};

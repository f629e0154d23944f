#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/template/template.hpp"

class AnimationSequenceSkeleton;
class CanvasGroup;
class Label;

// The celebration of a bingo, over the cells of its card: dusk falls, the word jumps in with what it has won, and in a
// story that flies to the inkwell. The card puts it into a sequence of its own. At its end it asks whether this bingo
// has ended the round.
class SharedBingoSkeletonSequence : public Component {
    REGISTERED_CLASS
public:
    static constexpr const char *Single = "single", *Double = "double", *Triple = "triple", *Quadruple = "quadruple",
                                *Quintuple = "quintuple", *Blackout = "blackout", *Empty = "empty";

    void initBingoSequence();
    void placeAboveRow(int row);                                        // between it and the one before
    SoundClipPtr getBingoTierAnimationSound(int32_t bingoCount) const;  // none beyond five
    Sequence playBingoAnim(int32_t bingoCount, int32_t bingoPoints, bool headerActive);
    Sequence playBlackoutBingoAnimation(int32_t bingoPoints, bool headerActive);

private:
    Sequence show(const Text& clip, int32_t points, const Ref<CanvasGroup>& backdrop, double fade);
    Tween fallDusk(const Ref<CanvasGroup>& backdrop, float amount, double seconds) const;
    void setPointsTextToParent(int32_t points);
    void setPointsTextToBasePosition();
    void sendInk(int32_t points);

    // Authored.
    Ref<AnimationSequenceSkeleton> _skeleton;
    Ref<CanvasGroup> _stage;  // holds the word; it sleeps between two bingos
    Ref<CanvasGroup> _bingoBackdrop, _bingoBackdropNoHeader, _blackoutBackdrop, _blackoutBackdropNoHeader;
    Colour _duskColour{0, 0, 0, 0.5f};  // falls on them
    Ref<Label> _pointsText;
    Ref<Object> _pointsFollowBone, _pointsBaseParent, _pointsIcon;
    Ref<Object> _inkStartDefaultParent;  // without one no ink flies
    SoundClipPtr _singleBingoClip, _doubleBingoClip, _tripleBingoClip, _quadrupleBingoClip, _quintupleBingoClip;
    SoundClipPtr _blackoutClip, _trailSound;
    TemplateRef _cometTrail, _bubbleTrail;
    Colour _trailColour;
    Vec2 _startHandle, _endHandle;
    float _textScaleUpDuration = 0.5f, _textScaleOutInsertPoint = 1;
    float _blackoutBackdropFadeDuration = 0.5f, _bingoBackdropFadeDuration = 0.25f;
    float _flashDuration = 0.5f, _trailDuration = 0.4f, _trailInsertPoint = 0.4f;
};

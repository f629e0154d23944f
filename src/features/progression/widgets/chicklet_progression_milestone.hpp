#pragma once

#include "common/audio/clip_field.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "framework/lists/mono_chicklet.hpp"
#include "fx/flight/bursts.hpp"

class AnimationSequenceSprites;
class ChickletMLToken2;
class Milestone;

// A bookmark on a chapter's bar, with the reward that waits there. The bar places it and says when it is passed.
class ChickletProgressionMilestone : public MonoChicklet {
    REGISTERED_CLASS
public:
    // The milestone's track must outlive the marker.
    void initChicklet(const Milestone& milestone, float distance);
    void initChicklet(const Milestone& milestone);  // it keeps its place

    const Milestone* milestone() const { return _milestone; }
    float distance() const { return _distance; }  // along the bar, 0 to 1; in the walk, the way from the one before
    TabulonMLPtr payout() const;                  // what it shows
    bool isClaimable() const { return true; }

    void setBookMark(bool reached);
    Sequence scaleInBookMark();
    // The reward bursts out and hovers until the caller sends it on.
    ABAnimation::FloatingAtoBSequence doPayout(Object* tokenCenterReceiver);

private:
    void playCirclePop();

    // Authored.
    Ref<ChickletMLToken2> _token;
    Ref<Object> _gathering;  // where the reward hovers: beside the bookmark, which stays readable
    SoundClipPtr _collectionSound;
    Ref<AnimationSequenceSprites> _circlePop;
    Ref<Object> _bookMarkComplete, _bookMarkNotComplete;
    float _bookMarkScaleDuration = 0.15f;

    const Milestone* _milestone = nullptr;
    float _distance = 0;
};

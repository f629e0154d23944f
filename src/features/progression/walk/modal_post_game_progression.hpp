#pragma once

#include "common/audio/clip_field.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "engine/motion/sequence.hpp"
#include "features/progression/story/story.hpp"
#include "lobby/postgame/queue/modal_post_game_step.hpp"

class ChickletMLToken2;
class ChickletProgressionMilestone;
class Image;
class Label;
class Milestone;
class MonoTray2;
class Particles;
class PolishingTextTween;
class RewardMilestones;
class StoryFigure;

// One chapter's progress after a round, told as a walk in place of the book: the story's hero goes along the shelf, a
// step for each page that the round has collected, past the bookmarks he reaches, and at the chapter's end to its star.
// It claims those bookmarks. Its row names the chapter ("crafting_node") and its track ("reward_milestone_id").
class ModalPostGameProgression : public ModalPostGameStep {
    REGISTERED_CLASS
public:
    class StateLoading;
    class StateIntro;
    class StateProgress;
    class StateEnd;
    class ParallaxLayer;

    static void Make(Step<ModalPostGameProgression> initialize, const Text& prefabKey);
    void setPages(int32_t pages) { _totalCollectedItems = pages; }  // in place of the round's

    void make() override;
    void doClose();

    // For tutorials.
    static void setMapPause(int32_t set) { *mapPause = set == 1; }  // no walk, and no end
    void tutorialContinueProgressAnimation() { walk(); }
    void setSkipItemTween() { _skipItemTween = true; }

private:
    static inline PerWorld<bool> mapPause;

    void onDestroyed() override;
    bool initData();
    void addMilestones(int32_t inkBefore, int32_t ink);
    void addMilestone(const Milestone& milestone, int32_t pages);
    void claim(int32_t ink);
    void begin();
    void reachStar();

    // The scenes, and their parts.
    void prepareLooks();
    void playIntro(Action then);
    void playProgress();
    void playEnd();
    void walk();
    void runIn(Sequence& scene);
    void collectPages(Sequence& scene);
    void popStar(Sequence& scene);
    void summary(Sequence& scene);
    void burstTokens();
    Action perform(const char* clip);
    Action keepUp(const char* clip);
    Tween goTo(const Ref<Object>& place, double seconds);
    Sequence& fadeOver(Sequence& scene, Action then);

    // Authored.
    int32_t _speedThreshold = 12;  // pages from which he runs
    float _distPerItem = 150, _slowSpeed = 700, _fastSpeed = 1000;
    Ref<CanvasGroup> _fade, _milestoneCanvas, _pageCountGroup, _starGroup, _zoomFade;
    Ref<Image> _background, _barFill, _starImage;
    Ref<MonoTray2> _milestoneTray;
    Ref<StoryFigure> _character;
    Ref<Object> _startPosition, _middlePosition, _endPosition, _jumpPosition;
    std::vector<Ref<ParallaxLayer>> _parallaxLayers;
    std::vector<Ref<Object>> _introLayers, _endLayers;
    Ref<Object> _pagesHolder, _pageReceiver, _completeNode, _zoomArea;
    std::vector<Ref<Image>> _pageImages;
    Ref<PolishingTextTween> _pageCount;
    Ref<Particles> _starPop, _barSparkle, _summaryPop;
    Ref<Object> _summaryPages, _summaryText, _inventory, _tokenReceiver;
    Ref<Label> _summaryAmount;
    Ref<ChickletMLToken2> _summaryPayout;
    SoundClipPtr _collectStarSound;

    TypeRowPtr _node;
    std::shared_ptr<RewardMilestones> _rewardMilestone;
    int32_t _totalCollectedItems = 0, _collectedItems = 0;  // in the round, and of those in this chapter
    float _prevProgress = 0, _currProgress = 1;
    bool _chapterComplete = false;
    std::vector<Ref<ChickletProgressionMilestone>> _milestones;
    TabulonMLPtr _milestonePayout = TabulonML::Make(List());  // as the server has paid it
    bool _animateIn = false, _skipItemTween = false;
    bool _progressionMapComplete = false, _itemsTweened = false;  // tutorials read them
    Tween _starBob;
};

// A row of scenery that never ends: what has left the screen at its front goes to its back, and a spacer takes its
// room.
class ModalPostGameProgression::ParallaxLayer : public Component {
    REGISTERED_CLASS
public:
    Tween scroll(float distance, double seconds);

private:
    void recycle();

    // Authored.
    float _modifier = 1;  // of the speed: far things are slower
    Ref<Object> _spacer, _viewport;
};

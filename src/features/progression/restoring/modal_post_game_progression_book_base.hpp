#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "features/progression/restoring/story_claim.hpp"
#include "framework/dialogs/mono_modal.hpp"

class BookPayout;
class Button;
class ChickletProgressionMilestone;
class Image;
class ParticleTrailCreator;
class Particles;
class QuipController;
class SharedProgressionBook;
class SharedProgressionChapterProgress;
class StoryEnding;
class StoryFigure;

// The story's book after a round. The round's ink flows into the chapter's bar, bookmarks pay, full chapters get their
// colours back, and after the last one the story ends. The server has counted the ink already; `StoryClaim` asks for
// what it has earned, and this only shows it, also when that was asked before: then it begins with the story as it was.
// A story that was restored before pays by its own track, without an ending.
//
// Its row in "prefabs" names the story ("story_recipe_node"), the chapters' tracks ("reward_milestone_ids") and the
// dialog that follows the ending ("story_unlock_key").
class ModalPostGameProgressionBookBase : public MonoModal {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalPostGameProgressionBookBase> initialization, const Text& prefabKey);
    static std::optional<Story> storyOf(const Map& data);
    static std::shared_ptr<StoryClaim> claim(const Map& data);  // also for whoever leaves the book shut; or none

    // Before `make`.
    void setFinishCallback(Action callback) { _callback = std::move(callback); }     // not called after an ending
    void setInk(int32_t ink) { _magicInkCollected = ink; }                           // in place of the round's
    void setClaim(std::shared_ptr<StoryClaim> claim) { _claim = std::move(claim); }  // else it sends one
    void setEndingOnly() { _endingOnly = true; }
    void setAskedFor() { _askedFor = true; }  // by a tap: it stays until he has read it

    bool endsStory() const { return _endsStory; }
    Event<bool> onPrompt;  // a button asks for a tap; false: he has tapped
    Event<> onEnding;      // from here on it leads to the lobby by itself

    void make() override;
    void close() override;
    void tapAdvance();

    // For tutorials. The pauses hold until the next book closes.
    static void setMapPause(int32_t set) { *MapPause = set == 1; }                      // before and after the bar
    static void setProgressTweenPause(int32_t set) { *ProgressTweenPause = set == 1; }  // before the ink's flight
    void tutorialContinueProgressAnimation() { animateBar(); }
    void setTutorialBlocker(int32_t set) { _tutorialBlocker->setActive(set > 0); }

private:
    static inline PerWorld<bool> MapPause, ProgressTweenPause;

    void onDestroyed() override;
    bool initData();
    List tutorials(std::string_view key) const;                  // of the row; empty when none of them is available
    static std::vector<int32_t> chapterTracks(const Map& data);  // ids
    void showChapter(float fill);
    void setFill(float fill);
    void whenAnswered(void (ModalPostGameProgressionBookBase::*next)());
    void leaveAfterStory();

    // The course of the show, in its order.
    void animateIn();
    void flyInk();
    void animateBar();
    void animateBarPastTheEnd();
    Tween fillBar(float from, float to, double secondsWhenWhole);
    void barFilled();
    void completeChapter();
    void followBook();
    void turnPage();
    void payOut();
    void playChapterCompleteTutorials(Action next);
    void completeStory();
    bool mustTap() const;  // else each page goes on by itself, once there was time to read it
    void awaitTap(Action next);
    void tryAnimateOut(Action next);
    void animateOut(Action next);
    void quip(QuipController& quips, double seconds);
    Text inOwnWords(const Text& key) const;  // "replace" in it stands for the story: "s3"

    // Authored. The book, the bar and the character stand off the screen.
    Ref<SharedProgressionBook> _book;
    Ref<SharedProgressionChapterProgress> _chapterProgress;
    Ref<Object> _inkContainer, _barTip, _tutorialBlocker;
    Ref<Image> _quill;
    Ref<Particles> _barParticles, _cheerParticles;
    Ref<ParticleTrailCreator> _trailCreator;
    Ref<Particles> _chapterCompletePop;
    Ref<Object> _inkSplash, _inkDrop;
    Ref<StoryFigure> _character;
    Ref<QuipController> _heroQuips, _finalPayoutQuips;
    Ref<BookPayout> _payout;
    Ref<StoryEnding> _ending;
    Ref<Button> _tapAdvanceButton;
    Ref<CanvasGroup> _tapToContinue;
    SoundClipPtr _bookInSound, _bookOutSound, _inkBurstSound, _inkLandSound, _chapterCompleteSound;
    Vec2 _characterOnScreenPosition{-222, -596};
    float _progressBarYAnchoredPositionOnScreen = -125, _riggedGameOffset = 0;
    float _introStartLength = 0.5f, _potionScaleDownDuration = 0.5f, _progressBarFullDurationLength = 8;
    double _inkPace = 1, _restAfterBar = 1.5;
    Text _chapterCompleteKey;
    float _chapterCompleteDelay = 5;  // at least, while the tutorials run
    std::vector<Text> _dialogUserData;

    std::optional<Story> _story;
    std::shared_ptr<StoryClaim> _claim;
    std::optional<int32_t> _magicInkCollected;
    std::vector<TypeRowPtr> _chaptersList;
    int32_t _chapter = 0;  // the active one
    float _progressBarFillFinalAmount = 0;
    std::vector<Ref<ChickletProgressionMilestone>> _milestoneChicklets;
    bool _isNewPage = false;  // he has yet to read it
    bool _pastTheEnd = false, _endsStory = false, _endingOnly = false, _askedFor = false;
    bool _onlyEndingDue = false;  // the game was ended between the last chapter and the story's own reward
    bool _itemsTweened = false, _progressionMapComplete = false;  // tutorials read them
    Vec2 _bookAway, _barAway, _characterAway;
    Action _callback, _onTap;
    Sequence _reading;
    Tween _prompt;
};

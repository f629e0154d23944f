#include "features/progression/restoring/modal_post_game_progression_book_base.hpp"

#include "base/registry/convert_geometry.hpp"
#include "common/base/conversions.hpp"
#include "common/game/session.hpp"
#include "common/platform/navigation.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/live/row_set.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/particles/particles.hpp"
#include "engine/ui/button.hpp"
#include "features/decorating/tree/recipes.hpp"
#include "features/passes/track/reward_milestones.hpp"
#include "features/progression/chapter/shared_progression_book.hpp"
#include "features/progression/chapter/shared_progression_chapter_progress.hpp"
#include "features/progression/mascot/quip_controller.hpp"
#include "features/progression/restoring/book_payout.hpp"
#include "features/progression/restoring/story_ending.hpp"
#include "features/progression/restoring/story_figure.hpp"
#include "features/progression/unlock/modal_progression_story_unlock.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "fx/trails/particle_trail_creator.hpp"
#include "lobby/observers/main_observers.hpp"

using InkBook = ModalPostGameProgressionBookBase;

const ClassInfo InkBook::info("ModalPostGameProgressionBookBase", &MonoModal::info, makes<InkBook>(),
                              {field("_book", &InkBook::_book),
                               field("_chapterProgress", &InkBook::_chapterProgress),
                               field("_inkContainer", &InkBook::_inkContainer),
                               field("_barTip", &InkBook::_barTip),
                               field("_tutorialBlocker", &InkBook::_tutorialBlocker),
                               field("_quill", &InkBook::_quill),
                               field("_barParticles", &InkBook::_barParticles),
                               field("_cheerParticles", &InkBook::_cheerParticles),
                               field("_trailCreator", &InkBook::_trailCreator),
                               field("_chapterCompletePop", &InkBook::_chapterCompletePop),
                               field("_inkSplash", &InkBook::_inkSplash),
                               field("_inkDrop", &InkBook::_inkDrop),
                               field("_character", &InkBook::_character),
                               field("_heroQuips", &InkBook::_heroQuips),
                               field("_finalPayoutQuips", &InkBook::_finalPayoutQuips),
                               field("_payout", &InkBook::_payout),
                               field("_ending", &InkBook::_ending),
                               field("_tapAdvanceButton", &InkBook::_tapAdvanceButton),
                               field("_tapToContinue", &InkBook::_tapToContinue),
                               field("_bookInSound", &InkBook::_bookInSound),
                               field("_bookOutSound", &InkBook::_bookOutSound),
                               field("_inkBurstSound", &InkBook::_inkBurstSound),
                               field("_inkLandSound", &InkBook::_inkLandSound),
                               field("_chapterCompleteSound", &InkBook::_chapterCompleteSound),
                               field("_characterOnScreenPosition", &InkBook::_characterOnScreenPosition),
                               field("_progressBarYAnchoredPositionOnScreen",
                                     &InkBook::_progressBarYAnchoredPositionOnScreen),
                               field("_riggedGameOffset", &InkBook::_riggedGameOffset),
                               field("_introStartLength", &InkBook::_introStartLength),
                               field("_potionScaleDownDuration", &InkBook::_potionScaleDownDuration),
                               field("_progressBarFullDurationLength", &InkBook::_progressBarFullDurationLength),
                               field("_inkPace", &InkBook::_inkPace),
                               field("_restAfterBar", &InkBook::_restAfterBar),
                               field("_chapterCompleteKey", &InkBook::_chapterCompleteKey),
                               field("_chapterCompleteDelay", &InkBook::_chapterCompleteDelay),
                               field("_dialogUserData", &InkBook::_dialogUserData),
                               field("_itemsTweened", &InkBook::_itemsTweened),
                               field("_progressionMapComplete", &InkBook::_progressionMapComplete)},
                              {method("tapAdvance", &InkBook::tapAdvance),
                               method("tutorialContinueProgressAnimation", &InkBook::tutorialContinueProgressAnimation),
                               method("setTutorialBlocker", &InkBook::setTutorialBlocker)},
                              {function("setMapPause", &InkBook::setMapPause),
                               function("setProgressTweenPause", &InkBook::setProgressTweenPause)});

namespace {
const DialogSample inkBookSample("post_game_book_*", [] {
    std::vector<Story> stories = Story::all();
    auto open = std::ranges::find_if_not(stories.begin(), stories.end() - 1, &Story::isRestored);
    InkBook::Make([](InkBook& book) { book.setInk(40); }, "post_game_book_" + open->key().string());
});

bool isFirstRiggedGame() {
    return Helpers::settingInt(Constants::Settings::FTUERiggedProgression) == 1 &&
           Game::Me()->getRowSet("stats")->getOrCreate("games_played")->getInt("c") == 1;
}
}  // namespace

void InkBook::Make(Step<InkBook> initialization, const Text& prefabKey) {
    MonoModal::Make<InkBook>(std::move(initialization), prefabKey);
}

std::optional<Story> InkBook::storyOf(const Map& data) {
    return Story::find(static_cast<int32_t>(data["story_recipe_node"].integer()));
}

std::shared_ptr<StoryClaim> InkBook::claim(const Map& data) {
    std::optional<Story> story = storyOf(data);
    std::vector<int32_t> tracks = chapterTracks(data);
    if (!story || story->chapters().empty()) {
        Helpers::LogError("The book after the round has no story with chapters.");
        return nullptr;
    }
    if (tracks.size() < story->chapters().size()) {
        Helpers::LogError("Reward Milestone id does not exist in this prefab data and it is required!");
        return nullptr;
    }
    return StoryClaim::send(*story, tracks);
}

void InkBook::make() {
    MonoModal::make();
    if (!initData()) return close();
    if (isFirstRiggedGame())
        _inkContainer->setAnchoredPosition(_inkContainer->anchoredPosition() + Vec2{0, _riggedGameOffset});
    if (List due = tutorials("existing_user_game1_tutorials"); !due.empty()) Helpers::TriggerTutorials(due);
    followBook();
    _character->load(_story->hero());
    endOfFrame([this] {
        BookPayout::holdBack(*_claim->wholePayout());  // a book that was skipped for this one resets it as it goes
        animateIn();
    });
}

bool InkBook::initData() {
    if (!_magicInkCollected) _magicInkCollected = inkOfRound();
    if (*_magicInkCollected == 0 && !_endingOnly) return false;
    if (!_claim) _claim = claim(data().value_or(Map()));
    if (!_claim) return false;

    _story = storyOf(*data());
    _chaptersList = _story->chapters();
    _chapter = _endingOnly ? static_cast<int32_t>(_chaptersList.size()) : _claim->firstChapter();
    _endsStory = _endingOnly || StoryClaim::finishes(*_story);
    _pastTheEnd = !_endsStory && _story->isRestored();
    _onlyEndingDue = Recipes::playerRow(_chaptersList.back()->id())->getInt("crafts") > 0;
    _book->initialize(_chaptersList);
    _book->toggleTabButtons(false);
    if (!_endingOnly && !_pastTheEnd) {
        _book->undoFrom(_chapter);
        showChapter(_story->share(_chapter, _story->ink() - *_magicInkCollected));
    }
    _book->setTab(_chapter);
    _chapterProgress->object().setActive(!_endingOnly);
    return true;
}

List InkBook::tutorials(std::string_view key) const {
    const List* names = (*data())[key].ifList();
    return names && Helpers::TutorialsAvailable(*names) ? *names : List();
}

std::vector<int32_t> InkBook::chapterTracks(const Map& data) {
    const List* ids = data["reward_milestone_ids"].ifList();
    return Helpers::ConvertToIntList(ids ? *ids : List());
}

void InkBook::showChapter(float fill) {
    int32_t track = chapterTracks(*data())[static_cast<size_t>(_chapter - 1)];
    setFill(fill);
    _progressBarFillFinalAmount = Story::inBar(_story->share(_chapter));
    _chapterProgress->initMilestones(_story->id(), std::make_shared<RewardMilestones>(track));
    _milestoneChicklets = _chapterProgress->setupMilestones(0);
}

void InkBook::setFill(float fill) {
    Object& bar = _chapterProgress->progressBarFill->object();
    _chapterProgress->progressBarFill->setFillAmount(fill);
    Vec2 edge{(fill - bar.pivot().x) * bar.width(), (0.5f - bar.pivot().y) * bar.height()};
    _barTip->setWorldPosition(bar.toWorld(edge));
}

// Nothing is shown as paid before the server has said so.
void InkBook::whenAnswered(void (InkBook::*next)()) {
    _claim->whenAnswered(WaitingVeil::until(whileAlive(this, [this, next] { (this->*next)(); }), &object()));
}

void InkBook::close() {
    Action callback = std::exchange(_callback, {});
    MonoModal::close();
    if (callback) callback();
}

void InkBook::onDestroyed() {
    MonoModal::onDestroyed();
    *MapPause = *ProgressTweenPause = false;
}

void InkBook::leaveAfterStory() {
    Value unlockKey = (*data())["story_unlock_key"];
    MonoModal::close();
    *MainObservers::PauseOnAwake = true;
    if (unlockKey.none()) return Helpers::leave();
    ModalProgressionStoryUnlock::Make([](auto& unlock) { unlock.setLastStory(false); }, Convert::text(unlockKey));
}

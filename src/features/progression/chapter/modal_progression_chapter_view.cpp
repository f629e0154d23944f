#include "features/progression/chapter/modal_progression_chapter_view.hpp"

#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "common/rules/player_room.hpp"
#include "features/passes/track/reward_milestones.hpp"
#include "features/progression/chapter/shared_progression_book.hpp"
#include "features/progression/chapter/shared_progression_chapter_progress.hpp"
#include "features/progression/story/story.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "lobby/pregame/dialogs/modal_progression_pre_game.hpp"

using ChapterView = ModalProgressionChapterView;

const ClassInfo ChapterView::info("ModalProgressionChapterView", &MonoModalAnimated::info, makes<ChapterView>(),
                                  {field("sharedChapterProgress", &ChapterView::sharedChapterProgress),
                                   field("progressionChapterBook", &ChapterView::progressionChapterBook),
                                   field("_background", &ChapterView::_background),
                                   field("_play", &ChapterView::_play)},
                                  {method("tapClose", &ChapterView::tapClose),
                                   method("tapPlay", &ChapterView::tapPlay)});

namespace {
const DialogSample chapterViewSample("chapter_view_*", [] { ChapterView::Make({}, "chapter_view_forgetful_forest"); });
}  // namespace

void ChapterView::Make(Step<ChapterView> initialization, const Text& prefabKey) {
    Helpers::LoadFullScreenBundles(prefabKey, [=] { MonoModal::Make<ChapterView>(initialization, prefabKey); });
}

void ChapterView::make() {
    MonoModalAnimated::make();
    const Map own = data().value_or(Map());
    std::optional<Story> story = Story::find(Helpers::ToInt32(own["story_recipe_node"]));
    if (!story) throw GameError("the chapter view names no story");
    _storyId = story->id();
    story->load();  // its packs may have made room for others
    Value tracks = own["reward_milestone_ids"];
    if (!tracks.ifList()) tracks = Json::read(Convert::text(tracks));
    if (tracks.ifList()) chapterList = *tracks.ifList();

    Helpers::SetContent(_background.get(), story->softBackground());
    _play->setActive(offersPlay && story->isRestored() && own.has("pre_game_prefab"));

    std::vector<TypeRowPtr> chapters = story->chapters();
    progressionChapterBook->initialize(chapters);
    progressionChapterBook->afterChapterTabSelected.add(
        this, [this](int32_t chapter) { handleUpdateProgressBarWithChapter(chapter); });
    for (size_t i = chapters.size(); i-- > 0;)
        if (chapters[i]->getZML("unlock_ml")->canAfford())
            return progressionChapterBook->setTab(static_cast<int32_t>(i) + 1);
}

void ChapterView::handleUpdateProgressBarWithChapter(int32_t chapter) {
    sharedChapterProgress->clearMilestoneChicklets();
    auto index = static_cast<size_t>(chapter - 1);
    if (index < chapterList.size()) fillChapterProgressBar(chapter, Helpers::ToInt32(chapterList[index]));
}

void ChapterView::fillChapterProgressBar(int32_t chapter, int32_t trackId) {
    sharedChapterProgress->initMilestones(_storyId, std::make_shared<RewardMilestones>(trackId));
    sharedChapterProgress->setupMilestones(chapter);
}

// It goes only as the choice of lights is there, or the lobby would show between the two.
void ChapterView::tapPlay() {
    if (closing()) return;
    interactabilityPause();
    ModalProgressionPreGame::Make(whileAlive(this, [this](auto&) { closeNoAnimation(); }),
                                  Convert::text((*data())["pre_game_prefab"]));
}

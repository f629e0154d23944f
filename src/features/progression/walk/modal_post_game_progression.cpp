#include "features/progression/walk/modal_post_game_progression.hpp"

#include "common/content/content_slot.hpp"
#include "common/rules/payouts.hpp"
#include "data/types/type_select.hpp"
#include "display/tokens/chicklet_ml_token2.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"
#include "features/decorating/tree/recipes.hpp"
#include "features/passes/track/reward_milestones.hpp"
#include "features/progression/restoring/story_claim.hpp"
#include "features/progression/restoring/story_figure.hpp"
#include "features/progression/widgets/chicklet_progression_milestone.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "lobby/postgame/frame/modal_post_game.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "net/commands/progress/missions.hpp"

using Walk = ModalPostGameProgression;

const ClassInfo Walk::info("ModalPostGameProgression", &ModalPostGameStep::info, makes<Walk>(),
                           {field("_speedThreshold", &Walk::_speedThreshold),
                            field("_distPerItem", &Walk::_distPerItem),
                            field("_slowSpeed", &Walk::_slowSpeed),
                            field("_fastSpeed", &Walk::_fastSpeed),
                            field("_fade", &Walk::_fade),
                            field("_milestoneCanvas", &Walk::_milestoneCanvas),
                            field("_pageCountGroup", &Walk::_pageCountGroup),
                            field("_starGroup", &Walk::_starGroup),
                            field("_zoomFade", &Walk::_zoomFade),
                            field("_background", &Walk::_background),
                            field("_barFill", &Walk::_barFill),
                            field("_starImage", &Walk::_starImage),
                            field("_milestoneTray", &Walk::_milestoneTray),
                            field("_character", &Walk::_character),
                            field("_startPosition", &Walk::_startPosition),
                            field("_middlePosition", &Walk::_middlePosition),
                            field("_endPosition", &Walk::_endPosition),
                            field("_jumpPosition", &Walk::_jumpPosition),
                            field("_parallaxLayers", &Walk::_parallaxLayers),
                            field("_introLayers", &Walk::_introLayers),
                            field("_endLayers", &Walk::_endLayers),
                            field("_pagesHolder", &Walk::_pagesHolder),
                            field("_pageReceiver", &Walk::_pageReceiver),
                            field("_completeNode", &Walk::_completeNode),
                            field("_zoomArea", &Walk::_zoomArea),
                            field("_pageImages", &Walk::_pageImages),
                            field("_pageCount", &Walk::_pageCount),
                            field("_starPop", &Walk::_starPop),
                            field("_barSparkle", &Walk::_barSparkle),
                            field("_summaryPop", &Walk::_summaryPop),
                            field("_summaryPages", &Walk::_summaryPages),
                            field("_summaryText", &Walk::_summaryText),
                            field("_inventory", &Walk::_inventory),
                            field("_tokenReceiver", &Walk::_tokenReceiver),
                            field("_summaryAmount", &Walk::_summaryAmount),
                            field("_summaryPayout", &Walk::_summaryPayout),
                            field("_collectStarSound", &Walk::_collectStarSound),
                            field("_progressionMapComplete", &Walk::_progressionMapComplete),
                            field("_itemsTweened", &Walk::_itemsTweened)},
                           {method("setSkipItemTween", &Walk::setSkipItemTween),
                            method("tutorialContinueProgressAnimation", &Walk::tutorialContinueProgressAnimation)},
                           {function("setMapPause", &Walk::setMapPause)});
const ClassInfo Walk::ParallaxLayer::info("ModalPostGameProgression.ParallaxLayer", &Component::info,
                                          makes<ParallaxLayer>(),
                                          {field("_modifier", &ParallaxLayer::_modifier),
                                           field("_spacer", &ParallaxLayer::_spacer),
                                           field("_viewport", &ParallaxLayer::_viewport)});

namespace {
const DialogSample walkSample("modal_chapter_walk",
                              [] { Walk::Make([](Walk& walk) { walk.setPages(14); }, "modal_chapter_walk"); });

// Only the star fills the bar.
float shortOfFull(float share) {
    return share > 0.9f ? share * 0.97f : share;
}
}  // namespace

class Walk::StateLoading : public StateOf<Walk> {
    void enter() override { _m->_fade->setAlpha(1); }
};
class Walk::StateProgress : public StateOf<Walk> {
    void enter() override { _m->playProgress(); }
};
class Walk::StateIntro : public StateOf<Walk> {
    void enter() override {
        Server::ProgressionFlagIntroSeen(_m->_node->id());
        _m->playIntro([walk = _m] { walk->toState<StateProgress>(); });
    }
};
class Walk::StateEnd : public StateOf<Walk> {
    void enter() override { _m->playEnd(); }
};

void Walk::Make(Step<Walk> initialize, const Text& prefabKey) {
    MonoModal::Make<Walk>(std::move(initialize), prefabKey);
}

void Walk::make() {
    ModalPostGameStep::make();
    toState<StateLoading>();
    prepareLooks();
    if (!initData()) return close();
    if (_queue && _queue->modalPostGame()) _queue->modalPostGame()->object().setActive(false);
}

void Walk::onDestroyed() {
    ModalPostGameStep::onDestroyed();
    *mapPause = false;
    if (_queue && _queue->modalPostGame()) _queue->modalPostGame()->object().setActive(true);
}

bool Walk::initData() {
    if (_totalCollectedItems == 0) _totalCollectedItems = itemsOfRound();
    Map row = data().value_or(Map());
    _node = row.has("crafting_node") ? TypeSelect::Select("crafting_recipes", row["crafting_node"]) : nullptr;
    std::optional<Story> story = _node ? Story::find(_node->id()) : std::nullopt;
    if (_totalCollectedItems == 0 || !story) return false;

    int32_t chapter = _node->getInt("node_sequence"), ink = story->ink(), inkBefore = ink - _totalCollectedItems;
    _prevProgress = shortOfFull(story->share(chapter, inkBefore));
    _currProgress = shortOfFull(story->share(chapter));
    _chapterComplete = ink >= story->inkAtEndOf(chapter);
    _collectedItems = std::max(0, _totalCollectedItems - std::max(0, ink - story->inkAtEndOf(chapter)));
    _summaryAmount->setText(std::to_string(_totalCollectedItems));
    _character->load(story->hero());
    Helpers::SetContent(_background.get(), story->softBackground());

    if (row.has("reward_milestone_id")) {
        _rewardMilestone =
            std::make_shared<RewardMilestones>(static_cast<int32_t>(row["reward_milestone_id"].integer()));
        addMilestones(inkBefore, ink);
    }
    claim(ink);
    return true;
}

// One for each target between the last claim and the ink, each so many pages behind the one before.
void Walk::addMilestones(int32_t inkBefore, int32_t ink) {
    int32_t passed = _rewardMilestone->lastClaim(), from = inkBefore;
    while (const Milestone* next = _rewardMilestone->getNextMilestone(passed)) {
        std::optional<int32_t> target = next->getNextTarget(passed);
        if (!target || *target > std::min(ink, next->targetMax())) break;
        addMilestone(*next, std::max(0, *target - from));
        passed = *target;
        from = std::max(from, passed);
    }
}

void Walk::addMilestone(const Milestone& milestone, int32_t pages) {
    float distance = _distPerItem * static_cast<float>(pages);
    float before = _milestones.empty() ? 0 : _milestones.back()->object().anchoredPosition().x;
    _milestoneTray->addDefaultChicklet<ChickletProgressionMilestone>([&](auto& marker) {
        marker.initChicklet(milestone, distance);
        marker.object().setAnchoredPosition({before + distance, 0});
        _milestones.push_back(&marker);
    });
}

// With nothing to claim the walk begins at once.
void Walk::claim(int32_t ink) {
    auto answered = whileAlive(this, [this](const ServerRequest& reply) {
        if (reply.wasSuccessful()) _milestonePayout = Helpers::ServerRequestPayout(reply);
        begin();
    });
    if (_milestones.empty() || _rewardMilestone->claim(ink, answered) != RewardMilestones::Sent) begin();
}

void Walk::begin() {
    if (Recipes::playerRow(_node->id())->getInt("intro_seen") == 1)
        toState<StateProgress>();
    else
        toState<StateIntro>();
}

void Walk::reachStar() {
    toState<StateEnd>();
}

void Walk::doClose() {
    _progressionMapComplete = true;
    if (std::exchange(*mapPause, false)) return;
    Sequence leaving(this);
    fadeOver(leaving, [this] { close(); });
}

Tween Walk::ParallaxLayer::scroll(float distance, double seconds) {
    return tween::moveBy(object(), {-_modifier * distance, 0}, seconds).ease(Ease::Linear).onUpdate([this] {
        recycle();
    });
}

void Walk::ParallaxLayer::recycle() {
    Object* front = object().childAt(_spacer->siblingIndex() + 1);
    if (!front || front->worldRect().endX() > _viewport->worldRect().x) return;
    _spacer->setWidth(_spacer->width() + front->width());
    front->toFront();
}

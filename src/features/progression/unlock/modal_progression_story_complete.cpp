#include "features/progression/unlock/modal_progression_story_complete.hpp"

#include "common/localization/string_localized.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/progression/story/story.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "fx/tween/sequence_extensions.hpp"
#include "net/commands/progress/things.hpp"

using StoryComplete = ModalProgressionStoryComplete;

const ClassInfo StoryComplete::info(
    "ModalProgressionStoryComplete", &MonoModal::info, makes<StoryComplete>(),
    {field("_burst", &StoryComplete::_burst), field("_shimmer", &StoryComplete::_shimmer),
     field("_rewardArea", &StoryComplete::_rewardArea), field("_confettiCannons1", &StoryComplete::_confettiCannons1),
     field("_confettiCannons2", &StoryComplete::_confettiCannons2), field("_sparkle1", &StoryComplete::_sparkle1),
     field("_sparkle2", &StoryComplete::_sparkle2), field("_sparkle3", &StoryComplete::_sparkle3),
     field("_fade", &StoryComplete::_fade), field("_restoredText", &StoryComplete::_restoredText),
     field("_rewards", &StoryComplete::_rewards)});

namespace {
const DialogSample completeSample("modal_story_complete", [] {
    StoryComplete::Make(CraftingNode(Story::all().front().id()), {}, "modal_story_complete");
});
}  // namespace

void StoryComplete::Make(const CraftingNode& node, Step<StoryComplete> initialization, const Text& prefabKey) {
    MonoModal::Make<StoryComplete>(
        [node, initialization = std::move(initialization)](StoryComplete& dialog) {
            dialog.initialize(node);
            if (initialization) initialization(dialog);
        },
        prefabKey);
}

StoryComplete& StoryComplete::setCallback(Action callback) {
    _callback = std::move(callback);
    return *this;
}

void StoryComplete::make() {
    MonoModal::make();
    _fade->setAlpha(0);
    _restoredText->setText(StringLocalized("story_restored_text", {_node->nodeRow()->getString("name")}).value());
    _rewards->show(_node->nodeRow()->getZML("payout"));
    animate();
    ServerBase::CraftingRecipe(_node->nodeId(), {}, false);
}

void StoryComplete::animate() {
    using namespace TweenSequenceExtensions;
    Sequence show(this);
    AppendParticlesPlay(AppendParticlesPlay(show, _burst.get()), _shimmer.get()).wait(1);
    AppendParticlesPlayAll(show, _confettiCannons1->getAllBelow<Particles>()).wait(0.33);
    AppendParticlesPlayAll(show, _confettiCannons2->getAllBelow<Particles>()).wait(1);
    show.append(tween::moveTo(_rewardArea, {-100, 0}, 0.25)).append(tween::moveTo(_rewardArea, {}, 0.25)).wait(1);
    AppendParticlesPlay(show, _sparkle1.get()).wait(0.33);
    AppendParticlesPlay(show, _sparkle2.get()).wait(0.33);
    AppendParticlesPlay(show, _sparkle3.get()).wait(3);
    show.append(tween::fadeTo(_fade, 1, 0.5)).onComplete([this] { close(); });
}

void StoryComplete::close() {
    if (Action callback = std::exchange(_callback, {})) callback();
    MonoModal::close();
}

#include "features/tutorial/animators/tutorial_animators.hpp"

#include "common/templates/templates.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "framework/canvas/transform_extensions.hpp"

using MainDims = MainTutorialAnimator;
using RewardLift = dailyRewardTutorialAnimator;
using EventLesson = SharedLiveOpTutorial;

const ClassInfo MainDims::info("MainTutorialAnimator", &Component::info, makes<MainDims>(),
                               {field("_dimLeft", &MainDims::_dimLeft), field("_dimRight", &MainDims::_dimRight)},
                               {method("fadeDimsLeft", &MainDims::fadeDimsLeft),
                                method("fadeOutDimsLeft", &MainDims::fadeOutDimsLeft),
                                method("fadeDimsRight", &MainDims::fadeDimsRight)});
const ClassInfo RewardLift::info("dailyRewardTutorialAnimator", &Component::info, makes<RewardLift>(),
                                 {field("_parent", &RewardLift::_parent)},
                                 {method("moveToTopMost", &RewardLift::moveToTopMost),
                                  method("moveBacktoParent", &RewardLift::moveBacktoParent)});
const ClassInfo EventLesson::info("SharedLiveOpTutorial", &PreGame::info, makes<EventLesson>(), {},
                                  {method("initialize", &EventLesson::initialize)});

void MainDims::fadeDims(const std::vector<Ref<CanvasGroup>>& dims, bool fade) {
    for (const Ref<CanvasGroup>& dim : dims)
        if (dim) tween::fadeTo(dim, fade ? 0.85f : 0, 0.5);
}

void RewardLift::moveToTopMost() {
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::TopMost, Placement::KeepWorld);
}

void RewardLift::moveBacktoParent() {
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::UI);
    if (_parent) object().setParent(_parent.get(), Placement::KeepWorld);
}

EventLesson* EventLesson::Make(Action afterPreGame) {
    auto* made = Helpers::Create<EventLesson>("shared/sharedLiveOpTutorial");
    return made ? made->make(std::move(afterPreGame)) : nullptr;
}

EventLesson* EventLesson::make(Action afterPreGame) {
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::UI);
    _afterPreGameAction = [this, afterPreGame] {
        object().destroy();
        if (afterPreGame) afterPreGame();
    };
    initialize();
    return this;
}

void EventLesson::initialize() {
    liveOpTutorial();
    run();
}

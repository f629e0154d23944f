#include "features/tutorial/markers/shared_skip_tutorial_button.hpp"

#include "base/registry/script_access.hpp"
#include "bingo/caller/bingo_ball_caller.hpp"
#include "common/game/session.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "engine/scene/scene.hpp"
#include "features/tutorial/markers/ends_with_tutorial.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "features/tutorial/steps/shared_tutorial_block.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/screens/context.hpp"
#include "net/commands/progress/tutorials.hpp"

using Zolvane::Tutorial::SharedTutorialBlock;
using Zolvane::Tutorial::Tutorial;

const ClassInfo SharedSkipTutorialButton::info("SharedSkipTutorialButton", &Component::info,
                                               makes<SharedSkipTutorialButton>(), {},
                                               {method("tapKillTutorial", &SharedSkipTutorialButton::tapKillTutorial)},
                                               {function("Make", &SharedSkipTutorialButton::Make),
                                                function("destroyButton", &SharedSkipTutorialButton::destroyButton)});

namespace {
const ScriptAccess skipButtonAccess(SharedSkipTutorialButton::info, {"Make", "destroyButton"});
PerWorld<Ref<SharedSkipTutorialButton>> skipButton;
}  // namespace

SharedSkipTutorialButton* SharedSkipTutorialButton::Make() {
    if (!Game::Me() || !Game::Me()->isDev()) return nullptr;
    destroyButton();
    *skipButton = Helpers::Create<SharedSkipTutorialButton>("shared/sharedSkipTutorialButton");
    return skipButton->get();
}

void SharedSkipTutorialButton::destroyButton() {
    if (*skipButton) (*skipButton)->object().destroy();
}

void SharedSkipTutorialButton::onStarted() {
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::DoNotDestroy);
    endsWithTutorial(*this);
}

void SharedSkipTutorialButton::tapKillTutorial() {
    for (auto& tutorial : Tutorial::Running()) {
        tutorial->releaseHolds();
        tutorial->finish(false);  // not a kill: whoever has played it goes on
    }
    if (auto* block = Scene::current().findComponent<SharedTutorialBlock>()) block->object().destroy();
    if (auto* caller = Context::Get<BingoBallCaller>()) caller->resumeBallCalling();  // the lesson may have held it
    ServerBase::TutorialSeen2(Helpers::settingString("main_tutorial", {}), "");
    object().destroy();
}

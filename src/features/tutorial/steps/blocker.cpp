#include "features/tutorial/steps/blocker.hpp"

#include "base/life/world.hpp"
#include "features/tutorial/steps/shared_tutorial_block.hpp"

namespace Zolvane::Tutorial {
const ClassInfo Blocker::info("Blocker", &TutorialStep::info, makes<Blocker>(),
                              {field("layer", &Blocker::layer), field("blockAction", &Blocker::blockAction),
                               field("templatePath", &Blocker::templatePath)},
                              {}, {function("Suspend", &Blocker::Suspend), function("Unsuspend", &Blocker::Unsuspend)});

namespace {
const EnumNames<Blocker::BlockAction> blockActionNames("BlockAction",
                                                       {{"SetBlock", Blocker::BlockAction::SetBlock},
                                                        {"ClearBlock", Blocker::BlockAction::ClearBlock}});
PerWorld<Ref<Object>> retainedBlocker;
}  // namespace

void Blocker::play(Action callback, int step) {
    TutorialStep::play(std::move(callback), step);
    if (*retainedBlocker) (*retainedBlocker)->destroy();
    if (blockAction == BlockAction::SetBlock)
        *retainedBlocker = _made = &SharedTutorialBlock::Make(layer, templatePath).object();
    playCallback();
}

void Blocker::onTutorialEnded() {
    if (_made) _made->destroy();
}

void Blocker::Suspend() {
    if (*retainedBlocker) (*retainedBlocker)->setActive(false);
}

void Blocker::Unsuspend() {
    if (*retainedBlocker) (*retainedBlocker)->setActive(true);
}
}  // namespace Zolvane::Tutorial

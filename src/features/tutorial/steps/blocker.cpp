#include "features/tutorial/steps/blocker.hpp"

#include "base/life/world.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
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

constexpr double fadeTime = 0.35;

void comeSoftly(Image& dusk) {
    float darkness = dusk.alpha();
    dusk.setAlpha(0);
    tween::fadeTo(&dusk, darkness, fadeTime);
}

void leave(const Ref<Object>& blocker) {
    if (blocker) tween::fadeAway(*blocker, fadeTime);
}
}  // namespace

void Blocker::play(Action callback, int step) {
    TutorialStep::play(std::move(callback), step);
    leave(std::exchange(*retainedBlocker, nullptr));
    if (blockAction == BlockAction::SetBlock) {
        *retainedBlocker = _made = &SharedTutorialBlock::Make(layer, templatePath).object();
        if (auto* dusk = _made->get<Image>(); dusk && dusk->alpha() > 0) comeSoftly(*dusk);
    }
    playCallback();
}

void Blocker::onTutorialEnded() {
    leave(_made);
}

void Blocker::Suspend() {
    if (*retainedBlocker) (*retainedBlocker)->setActive(false);
}

void Blocker::Unsuspend() {
    if (*retainedBlocker) (*retainedBlocker)->setActive(true);
}
}  // namespace Zolvane::Tutorial

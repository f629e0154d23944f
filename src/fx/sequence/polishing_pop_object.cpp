#include "fx/sequence/polishing_pop_object.hpp"

#include "engine/motion/move.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/root/game.hpp"

void PolishingPopObject::play() {
    // The last callback goes along with the pops, wherever they end; whoever made this may keep it for longer.
    auto running = std::make_shared<PolishingPopObject>(*this);
    _onAllDone = {};
    if (_amount > 0) step(std::move(running));
}

void PolishingPopObject::step(Ptr pop) {
    Object* target = pop->_targetObj.get();
    if (!target) return;
    if (pop->_onStepBegin) pop->_onStepBegin();
    Sequence(target)
        .append(tween::scaleTo(target, 1.2f, pop->_duration))
        .append(tween::scaleTo(target, 0.98f, pop->_duration))
        .call([pop] { stepDone(pop); });
}

void PolishingPopObject::stepDone(Ptr pop) {
    if (pop->_onStepDone) pop->_onStepDone();
    if (++pop->_done == pop->_amount) return pop->_onAllDone();
    Game::DelayedCallback([pop] { step(pop); }, pop->_delayBetweenSteps);
}

/*
 * Fills a payout plaque that carries three separate sets of views, one for each look.
 * determineState() enters a look, the look's views() names the four views that belong to it, and
 * the setters write to those. A change of look carries no values over, so name, rewards, check and
 * banner have to be set again after it.
 */
#include "features/decorating/recipe/shared_recipe_payout_area.hpp"

#include "common/templates/templates.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/draw/image.hpp"
#include "engine/text/label.hpp"

using Plaque = SharedRecipePayoutArea;

const ClassInfo Plaque::info(
    "SharedRecipePayoutArea", &MonoStateMachine::info, makes<Plaque>(),
    {field("_rewards", &Plaque::_rewards), field("_rewardsDecor", &Plaque::_rewardsDecor),
     field("_rewardsDecorPremium", &Plaque::_rewardsDecorPremium), field("_nodeNameRoom", &Plaque::_nodeNameRoom),
     field("_nodeName", &Plaque::_nodeName), field("_nodeNamePremium", &Plaque::_nodeNamePremium),
     field("_checkmark", &Plaque::_checkmark), field("_checkDecor", &Plaque::_checkDecor),
     field("_checkDecorPremium", &Plaque::_checkDecorPremium), field("_bannerRoom", &Plaque::_bannerRoom),
     field("_bannerDecor", &Plaque::_bannerDecor), field("_bannerDecorPremium", &Plaque::_bannerDecorPremium),
     field("_pillPayout", &Plaque::_pillPayout), field("_pillPayoutFill", &Plaque::_pillPayoutFill),
     field("_frameColor", &Plaque::_frameColor)});

class Plaque::ParentState : public StateOf<Plaque> {
public:
    virtual Views views() const = 0;
};
class Plaque::StateDefaultRoom : public ParentState {
    // Views holds references, so the four authored fields of a look must be filled before it is
    // used. The same goes for the other two looks.
    Views views() const override { return {*_m->_nodeNameRoom, *_m->_rewards, *_m->_checkmark, *_m->_bannerRoom}; }
};
class Plaque::StateDefaultDecor : public ParentState {
    Views views() const override { return {*_m->_nodeName, *_m->_rewardsDecor, *_m->_checkDecor, *_m->_bannerDecor}; }
};
class Plaque::StatePremiumDecor : public ParentState {
    Views views() const override {
        return {*_m->_nodeNamePremium, *_m->_rewardsDecorPremium, *_m->_checkDecorPremium, *_m->_bannerDecorPremium};
    }
};
class Plaque::StateNew : public MonoState {};
class Plaque::StateReady : public MonoState {};

Plaque* Plaque::Make() {
    return Helpers::Create<Plaque>("liveops/VovudiVevov/SharedRecipePayoutArea");
}

void Plaque::determineState(bool isRoom, bool isPremium) {
    // A room takes precedence: if both flags are set, the room look is chosen and `isPremium` has
    // no effect.
    if (isRoom)
        toState<StateDefaultRoom>();
    else if (isPremium)
        toState<StatePremiumDecor>();
    else
        toState<StateDefaultDecor>();
}

Plaque::Views Plaque::views() const {
    // The setters that go through here fail loudly before determineState(), instead of writing to
    // an arbitrary look.
    if (!state<ParentState>()) throw GameError("a payout area has no look yet");
    return state<ParentState>()->views();
}

void Plaque::setNodeName(const Text& name) {
    views().name.setText(name);
}

void Plaque::setRewards(const TabulonMLPtr& payout) {
    views().rewards.show(payout);
}

void Plaque::setCheck(bool shown) {
    views().check.setActive(shown);
}

void Plaque::setBanner(const CraftingNode& node) {
    views().banner.setActive(true);
    // The banner has a state machine of its own, so switching between new and ready leaves the
    // plaque's look alone. A node that is not new shows as ready, whatever else holds; hiding the
    // banner is up to disableBanner().
    auto& banner = *views().banner.get<MonoStateMachine>();
    node.isNew() ? (void)banner.toState<StateNew>() : (void)banner.toState<StateReady>();
}

void Plaque::disableBanner() {
    views().banner.setActive(false);
}

void Plaque::clearRewards() {
    // This goes round views(), so it works before a look is chosen and also empties the looks that
    // were used earlier.
    for (auto& display : {_rewards, _rewardsDecor, _rewardsDecorPremium}) display->clear();
}

void Plaque::setRoomPillState(bool lit) {
    _pillPayout->setColour(lit ? _frameColor : Colour::black);
    _pillPayoutFill->setColour(lit ? Colour::white : Colour::black);
}

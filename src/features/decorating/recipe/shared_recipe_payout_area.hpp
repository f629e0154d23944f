#pragma once

#include "engine/draw/paint/look.hpp"
#include "features/decorating/tree/crafting_node.hpp"
#include "framework/states/mono_state_machine.hpp"

class Image;
class Label;
class MLDisplay;

// A plaque that says what a room or a decoration pays, whether it is made, and whether something new can be made there.
// It has three looks, each with views of its own; choose one with `determineState` before anything else.
class SharedRecipePayoutArea : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static SharedRecipePayoutArea* Make();
    SharedRecipePayoutArea* make() { return this; }

    void determineState(bool isRoom, bool isPremium);
    void setNodeName(const Text& name);
    void setRewards(const TabulonMLPtr& payout);
    void setCheck(bool shown);
    void setBanner(const CraftingNode& node);
    void disableBanner();

    void clearRewards();
    void setRoomPillState(bool lit);

private:
    class ParentState;
    class StateDefaultRoom;
    class StateDefaultDecor;
    class StatePremiumDecor;
    class StateNew;
    class StateReady;
    struct Views {
        Label& name;
        MLDisplay& rewards;
        Object &check, &banner;
    };
    Views views() const;

    // Authored.
    Ref<MLDisplay> _rewards, _rewardsDecor, _rewardsDecorPremium;
    Ref<Label> _nodeNameRoom, _nodeName, _nodeNamePremium;
    Ref<Object> _checkmark, _checkDecor, _checkDecorPremium;
    Ref<Object> _bannerRoom, _bannerDecor, _bannerDecorPremium;
    Ref<Image> _pillPayout, _pillPayoutFill;
    Colour _frameColor;
};

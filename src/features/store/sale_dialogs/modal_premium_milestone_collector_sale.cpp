#include "base/value/convert.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/ml/leaves/compound.hpp"
#include "data/ml/ml_abstract_interface.hpp"
#include "data/types/type_select.hpp"
#include "display/rules/ml_display.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/passes/track/reward_milestones.hpp"
#include "features/store/sale_dialogs/progression_sales.hpp"

// Sells the paid rows of an event. It shows the first thing of each reward on the tracks of its "premium_milestone_id",
// the looks apart, and counts down to the end of the operation that its data names by "scheduler_id" or
// "scheduler_thread".
class ModalPremiumMilestoneCollectorSale : public ModalTimedSale {
    REGISTERED_CLASS
    class State1Items : public MonoState {};
    class State2Items : public MonoState {};
    class State3OrMore : public MonoState {};

    void make() override {
        ModalShopItem1::make();
        if (closing()) return;
        _op = LiveOps::FindItemByData(settings());
        countDown();
        TypeRowPtr tiers = TypeSelect::Select("premium_milestone", settings()["premium_milestone_id"].integer());
        if (!tiers) throw GameError("this sale names no tiers of an event");
        showRewards(*tiers);
    }
    int32_t endTime() const override { return _op ? _op->endTime() : -1; }

    void showRewards(const TypeRow& tiers) {
        TabulonMLPtr regular = TabulonML::Make(List()), looks = TabulonML::Make(List());
        for (const char* row : {"milestones_free", "milestones_paid"})
            for (const Value& id : tiers.getJsonList(row).value_or(List())) {
                RewardMilestones track(Convert::needInteger32(id));
                for (const Milestone* milestone : track.milestones())
                    if (auto reward = firstReward(*milestone))
                        (reward->rowSet() == "customizations" ? looks : regular)
                            ->merge(TabulonML::Make(List{reward->asArray()}));
                track.dispose();
            }
        _grid->show(regular);
        showLooks(looks);
    }

    static std::shared_ptr<TabulonMLLeafCell> firstReward(const Milestone& milestone) {
        std::vector<TabulonMLPtr> tokens = milestone.payout()->tokens();
        if (tokens.empty()) return nullptr;
        auto* standIn = dynamic_cast<TabulonMLLeafAbstract*>(tokens.front().get());
        return std::dynamic_pointer_cast<TabulonMLLeafCell>(standIn ? standIn->feature().display() : tokens.front());
    }

    void showLooks(const TabulonMLPtr& looks) {
        size_t count = looks->tokens().size();
        _customizationDisplayFrame->object().setActive(count > 0);
        if (count == 0) return _rewardsRect->setAnchoredPosition(_rewardsRectCentrePosition);
        _gridCustomizations->show(looks);
        _customizationDisplayFrame->toState(count == 1   ? StateClass::of<State1Items>()
                                            : count == 2 ? StateClass::of<State2Items>()
                                                         : StateClass::of<State3OrMore>());
    }

    // Authored.
    Ref<MLDisplay> _grid, _gridCustomizations;
    Ref<MonoStateMachine> _customizationDisplayFrame;
    Ref<Object> _rewardsRect;
    Vec2 _rewardsRectCentrePosition;  // where it stands when there are no looks

    LiveOperation* _op = nullptr;
};

using CollectorSale = ModalPremiumMilestoneCollectorSale;
const ClassInfo CollectorSale::info("ModalPremiumMilestoneCollectorSale", &ModalTimedSale::info, makes<CollectorSale>(),
                                    {field("_grid", &CollectorSale::_grid),
                                     field("_gridCustomizations", &CollectorSale::_gridCustomizations),
                                     field("_customizationDisplayFrame", &CollectorSale::_customizationDisplayFrame),
                                     field("_rewardsRect", &CollectorSale::_rewardsRect),
                                     field("_rewardsRectCentrePosition", &CollectorSale::_rewardsRectCentrePosition)});

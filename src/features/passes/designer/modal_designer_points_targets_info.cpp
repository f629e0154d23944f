#include "features/passes/designer/modal_designer_points_targets_info.hpp"

#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "common/rules/payouts.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/ui/button.hpp"
#include "features/liveops/core/live_operation.hpp"
#include "features/passes/designer/designer_levels.hpp"
#include "features/passes/designer/modal_designer_points_progression.hpp"
#include "framework/dev/menu/dialog_samples.hpp"

using LevelInfo = ModalDesignerPointsTargetsInfo;

const ClassInfo LevelInfo::info(
    "ModalDesignerPointsTargetsInfo", &MonoModalAnimated::info, makes<LevelInfo>(),
    {field("_buttonLeft", &LevelInfo::_buttonLeft), field("_buttonRight", &LevelInfo::_buttonRight),
     field("_buttonClaim", &LevelInfo::_buttonClaim), field("_payoutDisplay", &LevelInfo::_payoutDisplay),
     field("_levelIconList", &LevelInfo::_levelIconList), field("_levelInfoList", &LevelInfo::_levelInfoList)},
    {method("tapLeft", &LevelInfo::tapLeft), method("tapRight", &LevelInfo::tapRight),
     method("tapClaim", &LevelInfo::tapClaim), method("tapDesginerPoints", &LevelInfo::tapDesginerPoints)});

namespace {
const DialogSample thirdLevel("modal_designer_points_info",
                              [] { LevelInfo::Make({.target = 1350003}, {}, "modal_designer_points_info"); });
}  // namespace

void LevelInfo::Make(Level level, Step<LevelInfo> initialization, const Text& prefabKey) {
    MonoModal::Make<LevelInfo>(
        [level = std::move(level), initialization = std::move(initialization)](LevelInfo& dialog) {
            dialog.initialize(level);
            if (initialization) initialization(dialog);
        },
        prefabKey);
}

void LevelInfo::initialize(const Level& level) {
    _claimCallback = level.claimCallback;
    _op = level.op;
    TypeRowPtr target = TypeSelect::Select("reward_milestone_targets", level.target);
    if (!target) throw GameError("there is no target " + std::to_string(level.target) + " of a track");
    _milestone = RewardMilestones::GetRewardMilestones(target->getInt("reward_milestone"));
    setupMapping();
    if (level.levelUp)
        toState<StateLevelUp>();
    else
        toState<StateDefault>();
    showTarget(target, level.payout ? Helpers::filterCustomization(level.payout) : pointsFor(*target));
}

void LevelInfo::setupMapping() {
    for (const TypeRowPtr& target : _milestone->getMilestonesTypeRow()) {
        if (!DesignerLevels::isLevel(*target)) continue;
        size_t level = _idToLevelMap.size() + 1;
        if (level >= _levelIconList.size())
            return Log::error("ModalDesignerPointsTargetsInfo.setupMapping: Target mismatch.");
        _idToLevelMap[target->id()] = level;
    }
}

void LevelInfo::showTarget(const TypeRowPtr& target, const TabulonMLPtr& payout) {
    _rewardMilestoneTarget = target;
    _payoutDisplay->show(payout);
    auto mapped = _idToLevelMap.find(target->id());
    size_t level = mapped == _idToLevelMap.end() ? 0 : mapped->second;
    for (auto* entries : {&_levelIconList, &_levelInfoList})
        for (size_t index = 0; const Ref<Object>& entry : *entries) entry->setActive(index++ == level);
    _buttonLeft->setInteractable(getNext(Direction::Down) != nullptr);
    _buttonRight->setInteractable(getNext(Direction::Up) != nullptr);
}

// Of a copy: the track's own token is what its claims are tested by.
TabulonMLPtr LevelInfo::pointsFor(const TypeRow& target) const {
    Value copy = _milestone->progressML()->tokens().at(0)->asArray().deepCopy();
    Map token = *copy.ifMap();
    token.set("target", target.getInt("target"));
    token.set("amount_override", Format::grouped(target.getInt("target")));
    token.set("show_dp_icon", 1);
    return TabulonML::Make(List{token});
}

TypeRowPtr LevelInfo::getNext(Direction direction) const {
    std::vector<TypeRowPtr> targets = _milestone->getMilestonesTypeRow();
    if (direction == Direction::Down) std::ranges::reverse(targets);
    auto shown = std::ranges::find(targets, _rewardMilestoneTarget->id(), &TypeRow::id);
    auto next = std::find_if(shown + (shown != targets.end()), targets.end(), [](const TypeRowPtr& target) {
        return target->hasColumn("display_content") &&
               target->getJsonDictionary("display_content").value_or(Map()).has("infoTray");
    });
    return next == targets.end() ? nullptr : *next;
}

void LevelInfo::step(Direction direction) {
    if (TypeRowPtr next = getNext(direction)) showTarget(next, pointsFor(*next));
}

void LevelInfo::tapLeft() {
    step(Direction::Down);
}

void LevelInfo::tapRight() {
    step(Direction::Up);
}

void LevelInfo::tapClaim() {
    _buttonClaim->setResting(true);
    close();
}

void LevelInfo::close() {
    if (_claimCallback) std::exchange(_claimCallback, {})();
    MonoModalAnimated::close();
}

void LevelInfo::tapDesginerPoints() {
    Text season = Convert::text(data().value_or(Map())[DesignerLevels::seasonDialogKey]);
    ModalDesignerPointsProgression::Make(_op.get(), {}, {},
                                         Convert::text(Helpers::PrefabGet(season, DesignerLevels::progressDialogKey)));
}

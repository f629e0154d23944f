/*
 * Ties a calendar entry to its row of "bingo_pass" and gathers what the dialogs need from such a
 * row. The live operation finds the row in init(), titles itself by its season, and has the server
 * reset the tracks in prepare(). BingoPass then takes the row of the running season, or one named
 * by the dialog's data, and loads its three tracks.
 */
#include "features/passes/bingopass/bingo_pass.hpp"

#include "common/content/content_slot.hpp"
#include "common/localization/string_localized.hpp"
#include "common/rules/payouts.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/types/type_select.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "net/commands/live/operations.hpp"

const ClassInfo BingoPassLiveOperation::info("BingoPassLiveOperation", &LiveOperation::info,
                                             makes<BingoPassLiveOperation>());

void BingoPassLiveOperation::init(ScheduledItem& item, Registry& registry) {
    LiveOperation::init(item, registry);
    _liveOpTypeRow = _bingoPassTypeRow = typeRow("bingo_pass");
    // The title is built from the row, so without one the base's content stands.
    if (_bingoPassTypeRow) setupDisplayContent();
}

void BingoPassLiveOperation::setupDisplayContent() {
    _title = StringLocalized("pass_season_name", {_bingoPassTypeRow->getString("season")}).value();
}

// The reset needs the row's id; without a row the base prepares the operation as usual.
void BingoPassLiveOperation::prepare() {
    if (!_bingoPassTypeRow) return LiveOperation::prepare();
    resetWith([this](Reply reply) {
        Server::LiveOpsBingoPass(_bingoPassTypeRow->id(), startTime(), id(), std::move(reply));
    });
}

namespace {
// The first running entry that is of this class and has its row wins; entries without a row are
// passed over instead of ending the search.
TypeRowPtr runningPass() {
    for (LiveOperation* running : LiveOps::FindItemsByCategory("bingo_pass", LiveOps::Which::Running))
        if (auto* season = dynamic_cast<BingoPassLiveOperation*>(running); season && season->bingoPassTypeRow())
            return season->bingoPassTypeRow();
    return nullptr;
}
}  // namespace

// The running season goes before the dialog's data, so a "bingo_pass_id" counts only between
// seasons. The check for a row must come before the tracks, which are read from its columns.
BingoPass::BingoPass(const std::optional<Map>& data) : row(runningPass()) {
    if (!row) row = TypeSelect::Select("bingo_pass", data.value_or(Map())["bingo_pass_id"]);
    if (!row) throw GameError("this dialog's \"bingo_pass_id\" names no pass");
    basic = RewardMilestones::GetRewardMilestones(row->getInt("reward_milestone_basic_id"));
    premium = RewardMilestones::GetRewardMilestones(row->getInt("reward_milestone_premium_id"));
    loop = RewardMilestones::GetRewardMilestones(row->getInt("reward_milestone_loop_id"));
}

LiveOperation* BingoPass::liveOp() const {
    return LiveOps::FindItemByContentId(row->getInt("scheduler_id"));
}

namespace {
// A payout without a look leaves the picture untouched, which the headline methods rely on.
void showLook(const TabulonMLPtr& payout, Image* picture) {
    if (TypeRowPtr look = Helpers::getDynamicCustomization(payout))
        Helpers::SetContent(picture, look->getString("sprite"));
}
}  // namespace

// Takes the first milestone of the paid track, while the free headline takes the last of its own.
// Both check for an empty track before reaching into it.
void BingoPass::showPremiumHeadline(Image* picture) const {
    if (!premium->milestones().empty()) showLook(premium->milestones().front()->payout(), picture);
}

void BingoPass::showFreeHeadline(Image* picture) const {
    if (!basic->milestones().empty()) showLook(basic->getLastMilestone().payout(), picture);
}

// A milestone may pay several things, and the last one is shown: of three tokens, the third. No
// tokens, a token that is no cell, or a cell whose row is not found leave the picture as it was.
void BingoPass::showLastPrize(Image* picture) const {
    if (premium->milestones().empty()) return;
    std::vector<TabulonMLPtr> prizes = premium->getLastMilestone().payout()->tokens();
    if (auto* last = prizes.empty() ? nullptr : dynamic_cast<TabulonMLLeafCell*>(prizes.back().get()))
        if (TypeRowPtr thing = TypeSelect::Select(last->rowSet(), Value(last->rowKey())))
            Helpers::SetContent(picture, thing->getString("sprite"));
}

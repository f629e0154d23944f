#include "features/store/payouts/payouts_milestones.hpp"

#include "base/life/world.hpp"
#include "base/text/format.hpp"
#include "common/base/conversions.hpp"
#include "common/settings/logging.hpp"
#include "features/store/payouts/engine_cache.hpp"
#include "net/commands/progress/missions.hpp"

using PayoutsMilestone = PayoutsMilestones::PayoutsMilestone;

namespace {
const PerWorld<PayoutEngine::Cache<PayoutsMilestones>> sharedMilestones;

std::string outOf(int32_t part, int32_t whole, std::string_view suffix = {}) {
    return Format::grouped(part).append(suffix) + "/" + Format::grouped(whole).append(suffix);
}
}  // namespace

float PayoutsMilestone::progressPercent() const {
    if (progressRelative() < 1) return 0;
    return targetRelative() == 0 ? 1 : static_cast<float>(progressRelative()) / static_cast<float>(targetRelative());
}
std::string PayoutsMilestone::progressText(std::string_view suffix) const {
    return outOf(progressRelative(), targetRelative(), suffix);
}
std::string PayoutsMilestone::progressTextNotRelative() const {
    return outOf(_milestones.progress(), _target);
}
std::string PayoutsMilestone::progressTextNotRelativeClamped() const {
    return outOf(std::min(_milestones.progress(), _target), _target);
}

std::shared_ptr<PayoutsMilestones> PayoutsMilestones::Get(int32_t payoutsMilestonesId) {
    return sharedMilestones->get(payoutsMilestonesId);
}
void PayoutsMilestones::ClearPayoutsCache() {
    sharedMilestones->clear();
}

PayoutsMilestones::PayoutsMilestones(int32_t payoutsMilestonesId)
    : _typeRow(PayoutEngine::definition("payouts_milestones", payoutsMilestonesId)),
      _tabulonRow(PayoutEngine::playersRow("payouts_milestones", payoutsMilestonesId)),
      _progressML(PayoutEngine::rule(*_typeRow, "progress_ml")),
      _reqML(PayoutEngine::rule(*_typeRow, "req_ml")) {
    addMilestones(milestoneRows());
    std::ranges::stable_sort(_milestones, {}, &PayoutsMilestone::target);
    for (size_t i = 0; i < _milestones.size(); ++i) {
        _milestones[i]->_index = i;
        _milestones[i]->_prev = i > 0 ? _milestones[i - 1].get() : nullptr;
        _milestones[i]->_next = i + 1 < _milestones.size() ? _milestones[i + 1].get() : nullptr;
    }
    updatePayoutMilestoneProgress();
    _tabulonRow->onUpdate.add(this, &PayoutsMilestones::onTabulonRowUpdate);
}
PayoutsMilestones::~PayoutsMilestones() = default;

std::vector<TypeRowPtr> PayoutsMilestones::milestoneRows() const {
    std::vector<TypeRowPtr> tracks, rows;
    if (_typeRow->hasColumn("target_overrides"))
        for (const Value& id : _typeRow->getJsonList("target_overrides").value_or(List()))
            tracks.push_back(PayoutEngine::definition("payouts_milestones", Helpers::ToInt32(id)));
    tracks.push_back(_typeRow);
    for (const TypeRowPtr& track : tracks) {
        std::vector<TypeRowPtr> own = PayoutEngine::rowsOf(*track);
        if (int32_t group = _tabulonRow->getInt("group_id"); group > 0) PayoutEngine::keepGroup(own, "group_id", group);
        rows.insert(rows.end(), own.begin(), own.end());
    }
    std::erase_if(rows, [](const TypeRowPtr& row) { return row->hasColumn("active") && !row->getBool("active"); });
    return rows;
}

void PayoutsMilestones::addMilestones(const std::vector<TypeRowPtr>& rows) {
    auto add = [this](int64_t target, const TypeRowPtr& row) {
        _milestones.push_back(std::make_unique<PayoutsMilestone>(static_cast<int32_t>(target), row, *this));
    };
    int32_t highest = 0;
    for (auto row = rows.rbegin(); row != rows.rend(); ++row) {
        highest = std::max({highest, (*row)->getInt("target"), (*row)->getInt("target_max")});
        if ((*row)->getInt("target_looping") == 0) add((*row)->getInt("target"), *row);
    }
    for (const TypeRowPtr& row : rows) {
        int32_t step = row->getInt("target_looping");
        if (step < 0) Helpers::Log("shouldn't hit here");
        if (step < 1) continue;
        int32_t bound = row->getInt("target_max") == -1 ? highest : row->getInt("target_max");
        for (int64_t target = row->getInt("target"); target <= bound; target += step) add(target, row);
    }
}

PayoutsMilestonesProgressTracker& PayoutsMilestones::tracker() {
    if (!_tracker) _tracker = std::make_unique<PayoutsMilestonesProgressTracker>(*this);
    return *_tracker;
}

int32_t PayoutsMilestones::progress() const {
    return Helpers::ToInt32(_progressML->progressHuman());
}

// True when one of them is another now. Of equal targets the first counts.
bool PayoutsMilestones::choosePointers() {
    auto before = std::tuple(_nextMilestone, _nextApproachingMilestone, _lastClaimedMilestone);
    _lastClaimedTarget = _tabulonRow->getInt("last_claim_target");
    _nextMilestone = _nextApproachingMilestone = _lastClaimedMilestone = nullptr;
    int32_t reached = progress();
    for (auto& milestone : _milestones) {
        if (!_nextMilestone && !milestone->claimed()) _nextMilestone = milestone.get();
        if (!_nextApproachingMilestone && milestone->target() > reached) _nextApproachingMilestone = milestone.get();
        if (milestone->claimed() && (!_lastClaimedMilestone || milestone->target() > _lastClaimedMilestone->target()))
            _lastClaimedMilestone = milestone.get();
    }
    return before != std::tuple(_nextMilestone, _nextApproachingMilestone, _lastClaimedMilestone);
}

void PayoutsMilestones::updateMilestoneTargets() {
    if (choosePointers()) onMilestoneTargetsChanged();
}
void PayoutsMilestones::updatePayoutMilestoneProgress() {
    choosePointers();
    _knownLastClaimTarget = _lastClaimedTarget;
}

bool PayoutsMilestones::claimable() const {
    return _reqML->canAfford() && _nextMilestone && progress() >= _nextMilestone->target();
}

void PayoutsMilestones::claim(ServerRequest::Callback onBeforeProcess, ServerRequest::Callback onAfterProcess) {
    claimToTarget(progress(), std::move(onBeforeProcess), std::move(onAfterProcess));
}

void PayoutsMilestones::claimToTarget(int32_t target, ServerRequest::Callback onBeforeProcess,
                                      ServerRequest::Callback onAfterProcess) {
    int32_t claimTarget = 0;
    for (auto& milestone : _milestones) {
        if (milestone->target() > target || milestone->claimed()) continue;
        milestone->distpatchClaimBegin();
        claimTarget = milestone->target();
    }
    auto after = [self = Ref<PayoutsMilestones>(this), onAfterProcess](const ServerRequest& reply) {
        if (self) self->updateMilestoneTargets();
        if (onAfterProcess) onAfterProcess(reply);
    };
    ServerBase::PayoutsMilestonesClaim(_typeRow->id(), claimTarget, std::move(onBeforeProcess), after);
}

void PayoutsMilestones::onTabulonRowUpdate(TabulonRow*) {
    int32_t now = _tabulonRow->getInt("last_claim_target"), before = std::exchange(_knownLastClaimTarget, now);
    for (auto& milestone : _milestones)
        if (before < milestone->target() && milestone->target() <= now) milestone->distpatchClaimed();
}

using MilestonesTracker = PayoutsMilestonesProgressTracker;

PayoutsMilestone* MilestonesTracker::nextApproachingMilestone() const {
    for (auto& milestone : _milestones.milestones())
        if (milestone->target() > shown()) return milestone.get();
    return nullptr;
}

int32_t MilestonesTracker::targetNextUnclaimedRelative() const {
    PayoutsMilestone* next = _milestones.nextUnclaimedMilestone();
    return next ? std::max(next->targetRelative(), 0) : 0;
}
int32_t MilestonesTracker::targetNextApproachingRelative() const {
    PayoutsMilestone* next = nextApproachingMilestone();
    return next ? std::max(next->targetRelative(), 0) : 0;
}

double MilestonesTracker::progressTowards(const PayoutsMilestone* milestone) const {
    if (!milestone) return 0;
    return std::clamp<double>(shown() - milestone->previousTarget(), 0, targetNextUnclaimedRelative());
}
double MilestonesTracker::progressNextUnclaimedRelative() const {
    return progressTowards(_milestones.nextUnclaimedMilestone());
}
double MilestonesTracker::progressNextApproachingRelative() const {
    return progressTowards(nextApproachingMilestone());
}

float MilestonesTracker::percentNextUnclaimedRelative() const {
    int32_t whole = targetNextUnclaimedRelative();
    return whole == 0 ? 0 : static_cast<float>(progressNextUnclaimedRelative() / whole);
}

int32_t MilestonesTracker::confirmUntil() const {
    PayoutsMilestone* next = _milestones.nextUnclaimedMilestone();
    return next ? std::min(next->target(), _milestones.progress()) : 0;
}

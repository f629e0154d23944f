/*
 * Keeps a track in step with one player: it listens to the expression that counts and to the row
 * with the last claim, works out anew which targets are claimable when they change, and then tells
 * its own listeners. The constructor builds the targets once, sorted by value; the lists and the
 * map point into that storage, so it must not grow or move afterwards. The questions about next,
 * previous and ranges rest on the same order. Sending a claim does not touch the claimable list;
 * that follows once the row reports a new last claim.
 */
#include "features/passes/track/reward_milestones.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

#include "common/analytics/analytics_manager.hpp"
#include "common/base/conversions.hpp"
#include "common/content/pictures.hpp"
#include "common/rules/item_conversions.hpp"
#include "data/ml/leaf.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"
#include "net/commands/progress/missions.hpp"

namespace {
const PerWorld<std::unordered_map<int32_t, RewardMilestonesPtr>> sharedTracks;

// Gives an empty text when the expression has no tokens or when its first one is not a leaf.
Text spriteOfCounted(TabulonML& progress) {
    std::vector<TabulonMLPtr> tokens = progress.tokens();
    auto* leaf = tokens.empty() ? nullptr : dynamic_cast<TabulonMLLeaf*>(tokens[0].get());
    return leaf ? Helpers::GetSprite(leaf->data()) : Text();
}
}  // namespace

// Its life

RewardMilestonesPtr RewardMilestones::GetRewardMilestones(int32_t id) {
    auto known = sharedTracks->find(id);
    // A cached track counts for the player it was made for. When somebody else is signed in it no
    // longer matches, and a new one takes its place in the map.
    if (known != sharedTracks->end() && known->second->_who == Game::Me()) return known->second;
    auto track = std::make_shared<RewardMilestones>(id);
    // Several holders share this one, so a dispose() by one of them must not cut the others off
    // from updates.
    track->disableDisposal();
    return (*sharedTracks)[id] = track;
}

void RewardMilestones::ClearCache() {
    sharedTracks->clear();
}

RewardMilestones::RewardMilestones(int32_t id, TabulonObject* who)
    : _who(who ? who : Game::Me().get()), _type(TypeSelect::Select("reward_milestones", id)) {
    TabulonRowSet* claims = _who ? _who->getRowSet("reward_milestones") : nullptr;
    // Thrown before the first listener is added, so a failed construction leaves no registration
    // behind.
    if (!_type || !claims) throw GameError("there is no track of rewards " + std::to_string(id));
    _rewardMilestoneRow = claims->getOrCreate(id);
    _rewardMilestoneRow->onUpdate.add(this, &RewardMilestones::rowUpdated);
    _progressML = _type->getZML("progress_ml", 1, _who.get());
    _progressML->activateEvents();
    _progressML->onProgress.add(this, [this](TabulonML&) { updateProgress(); });
    _reqML = _type->getZML("req_ml", 1, _who.get());
    _reqML->activateEvents();
    _reqML->onProgress.add(this, [this](TabulonML&) { onAvailabilityUpdated(); });

    if (_type->hasColumn("display_content"))
        _displayContent = _type->getJsonDictionary("display_content").value_or(Map());
    // The fallback reads the counting expression, so this has to come after `_progressML` is set.
    _sprite = _displayContent.has("sprite") ? Convert::text(_displayContent["sprite"]) : spriteOfCounted(*_progressML);
    // This also fills the first claimable list, which needs both the row and the counting
    // expression in place.
    createMilestoneList();
    // Without this the first row update would look like a new claim, even if only another column
    // had changed.
    _lastClaim = lastClaim();
}

void RewardMilestones::createMilestoneList() {
    List groups;
    for (const Text& group : targetGroups()) groups.add(group);
    if (TypeTablePtr targets = TypeSelect::Select("reward_milestone_targets"))
        for (TypeRowPtr& row : targets->whereIn("reward_milestone", groups)->sort("target"))
            _store.emplace_back(*this, std::move(row));
    // Pointers are taken only now that `_store` has its full size; taken while it was being
    // filled, they would dangle as soon as the vector grew.
    for (const Milestone& milestone : _store) {
        _milestones.push_back(&milestone);
        if (milestone.loops()) _looping.push_back(&milestone);
        _milestoneTypeIdMap[milestone.type()->id()] = &milestone;
    }
    updateClaimableList();
}

// Overrides replace the track's own id as the key for finding targets, which lets tracks share
// them. An absent or empty list leaves the id alone.
std::vector<Text> RewardMilestones::targetGroups() const {
    std::vector<Text> groups;
    if (_type->hasColumn("target_overrides"))
        for (const Value& group : _type->getJsonList("target_overrides").value_or(List()))
            groups.push_back(Convert::text(group));
    if (groups.empty()) groups.push_back(_type->idText());
    return groups;
}

void RewardMilestones::dispose() {
    if (_disableDisposal) return;
    // Listeners go before the expressions are disposed of, so that nothing calls back into this
    // track on the way.
    _rewardMilestoneRow->onUpdate.removeAll(this);
    for (const TabulonMLPtr& expression : {_progressML, _reqML}) {
        expression->onProgress.removeAll(this);
        expression->dispose();
    }
}

// Its targets

std::vector<TypeRowPtr> RewardMilestones::getMilestonesTypeRow() const {
    std::vector<TypeRowPtr> rows;
    for (const Milestone& milestone : _store) rows.push_back(milestone.type());
    return rows;
}
const TypeRowPtr& RewardMilestones::getMilestoneByIndex(size_t index) const {
    return (index < _store.size() ? _store[index] : getLastMilestone()).type();
}
const Milestone* RewardMilestones::getMilestone(int32_t typeId) const {
    auto found = _milestoneTypeIdMap.find(typeId);
    return found == _milestoneTypeIdMap.end() ? nullptr : found->second;
}
int32_t RewardMilestones::getMilestoneIndex(int32_t typeId) const {
    const Milestone* milestone = getMilestone(typeId);
    // The subtraction holds because the mapped pointers lead into `_store`; the index is thus the
    // place in rising order of targets.
    return milestone ? static_cast<int32_t>(milestone - _store.data()) : -1;
}
const Milestone* RewardMilestones::getMilestoneByTarget(int32_t target) const {
    // Only the first point of a looping target is compared: one with target 10 and step 20 is not
    // found by 30.
    auto found = std::find_if(_store.begin(), _store.end(), [=](auto& one) { return one.target() == target; });
    return found == _store.end() ? nullptr : &*found;
}
const Milestone& RewardMilestones::getLastMilestone() const {
    if (_store.empty()) throw GameError("the track of rewards " + _type->idText().string() + " has no targets");
    return _store.back();
}

// Around a value

// Only the first target above the value can be next, or a looping one before it. `firstAbove` is moved on to that
// place, so that a walk along the track looks at each target once.
const Milestone* RewardMilestones::nextMilestone(int32_t value, size_t& firstAbove) const {
    while (firstAbove < _store.size() && _store[firstAbove].target() <= value) ++firstAbove;
    // Take a looping target at 10 with step 20 and a single one at 35. For a value of 12 their
    // points are 30 and 35, so the looping one is next; for 31 they are 50 and 35, so the single
    // one is.
    const Milestone* next = nullptr;
    std::optional<int32_t> lowest;
    auto consider = [&](const Milestone& milestone) {
        std::optional<int32_t> point = milestone.getNextTarget(value);
        if (point && (!lowest || *point < *lowest)) next = &milestone, lowest = point;
    };
    // Looping targets that start above the value can be left out, since the first target above it
    // is at least as low. They are looked at before that one, so on equal points the strict
    // comparison lets a looping target win.
    for (const Milestone* looping : _looping)
        if (looping->target() <= value) consider(*looping);
    if (firstAbove < _store.size()) consider(_store[firstAbove]);
    return next;
}

const Milestone* RewardMilestones::getNextMilestone(int32_t givenProgress) const {
    size_t place = 0;
    return nextMilestone(givenProgress, place);
}
std::optional<int32_t> RewardMilestones::getNextTarget(int32_t givenProgress) const {
    const Milestone* next = getNextMilestone(givenProgress);
    return next ? next->getNextTarget(givenProgress) : std::nullopt;
}

const Milestone* RewardMilestones::getPreviousMilestone(int32_t giveProgress) const {
    const Milestone* previous = nullptr;
    int32_t highest = 0;
    for (const Milestone& milestone : _store) {
        if (milestone.target() > giveProgress) break;
        // The optional holds a value here because the target is not above the progress. With a
        // loop at 10 by 20 and a single target at 35, a progress of 40 compares 30 with 35 and
        // picks the single one, while 52 compares 50 with 35 and picks the loop.
        int32_t point = milestone.loops() ? *milestone.getPreviousTarget(giveProgress) : milestone.target();
        if (!previous || point > highest) previous = &milestone, highest = point;
    }
    return previous;
}
std::optional<int32_t> RewardMilestones::getPreviousTarget(int32_t givenProgress) const {
    const Milestone* previous = getPreviousMilestone(givenProgress);
    return previous ? previous->getPreviousTarget(givenProgress) : std::nullopt;
}

RewardMilestones::Milestones RewardMilestones::milestonesUpcomingBeyond(int32_t givenProgress) const {
    Milestones upcoming;
    // A single target drops out once it is reached, but a looping one stays for as long as its
    // next point fits an int32_t.
    for (const Milestone& milestone : _store)
        if (milestone.getNextTarget(givenProgress)) upcoming.push_back(&milestone);
    return upcoming;
}

// Visits milestone and point, one after the other, for as long as the visitor says true.
template <class Visit>
void RewardMilestones::walk(int32_t from, Visit visit) const {
    size_t place = 0;
    while (const Milestone* next = nextMilestone(from, place)) {
        int32_t point = *next->getNextTarget(from);
        // Adding 1 to the largest int32_t would overflow, so the walk ends there.
        if (!visit(*next, point) || point == std::numeric_limits<int32_t>::max()) return;
        from = point + 1;
    }
}

// The lower bound is left out and the upper one included. A loop at 10 by 20 and a single target
// at 35, asked for 10 to 50, give the points 30, 35 and 50, so the looping target is listed twice.
RewardMilestones::Milestones RewardMilestones::getMilestonesInRange(int32_t minTarget, int32_t maxTarget) const {
    Milestones met;
    walk(minTarget, [&](const Milestone& milestone, int32_t point) {
        if (point <= maxTarget) met.push_back(&milestone);
        return point <= maxTarget;
    });
    return met;
}

RewardMilestones::Milestones RewardMilestones::getMilestonesStartingFrom(int32_t givenProgress, size_t count) const {
    Milestones met;
    walk(givenProgress, [&](const Milestone& milestone, int32_t) {
        // Checked before adding, so that a count of 0 gives an empty list. Returning false once
        // the list is full matters on a looping track, where the walk would otherwise go on to the
        // end of the int32_t range.
        if (met.size() < count) met.push_back(&milestone);
        return met.size() < count;
    });
    return met;
}

int32_t RewardMilestones::getCurrentMileStoneIndex(int32_t amount) const {
    const Milestone* previous = getPreviousMilestone(amount < 0 ? getItemCount() : amount);
    return previous ? static_cast<int32_t>(previous - _store.data()) : 0;
}

bool RewardMilestones::reachedAllMilestones(int32_t amount) const {
    return !_store.empty() && getPreviousMilestone(amount) == &_store.back();
}

int32_t RewardMilestones::lastReachedTier(int32_t amount) const {
    // Nine targets make tiers of three: with four reached the result is 1 + 4 / 3 = 2, and with
    // all nine it is 4. Fewer than three targets leave `perTier` at 0, and the answer is then 1.
    auto perTier = static_cast<ptrdiff_t>(_store.size() / 3);
    auto reached = std::count_if(_store.begin(), _store.end(), [=](auto& one) { return one.target() <= amount; });
    return 1 + (perTier == 0 ? 0 : static_cast<int32_t>(reached / perTier));
}

// Where the player stands

bool RewardMilestones::isAvailable() const {
    return _reqML->canAfford() && _type->getInt("active") == 1;
}
float RewardMilestones::currentProgress() const {
    return static_cast<float>(_progressML->progressHuman());
}
int32_t RewardMilestones::getItemCount() const {
    return Helpers::ToInt32(_progressML->progressHuman());
}
int32_t RewardMilestones::basedOnValue(BasedOn basedOn) const {
    // Cut off rather than rounded, so that a progress of 9.7 does not count as having reached a
    // point at 10.
    return basedOn == BasedOn::LastClaimed ? lastClaim() : Helpers::ToInt32(std::trunc(currentProgress()));
}

RewardMilestoneState RewardMilestones::milestoneState(const Milestone& milestone) const {
    // Asked first because a looping target can have claims behind it and a new point open. With
    // target 10, step 20 and a last claim of 10, it is Claimed at a progress of 25 and Claimable
    // again at 30.
    if (milestone.isClaimable()) return RewardMilestoneState::Claimable;
    return milestone.getClaimCount(BasedOn::LastClaimed) < 1 ? RewardMilestoneState::Locked
                                                             : RewardMilestoneState::Claimed;
}

float RewardMilestones::fill(ProgressMode fillMode) const {
    float progress = currentProgress();
    int32_t claimed = lastClaim(), reached = basedOnValue(BasedOn::CurrentProgress);
    // Finds the first target whose next unclaimed point is still ahead. Targets that are reached
    // but not yet claimed are passed over, as the bar shows progress and not claims.
    auto open = std::find_if(_store.begin(), _store.end(), [=](const Milestone& milestone) {
        std::optional<int32_t> next = milestone.getNextTarget(claimed);
        return next && static_cast<float>(*next) > progress;
    });
    // Also the way out for a track without targets, which keeps the division below from meeting a
    // size of 0.
    if (open == _store.end()) return 1;

    float passed = 0, from = 0, to = static_cast<float>(open->target());
    walk(0, [&](const Milestone& milestone, int32_t point) {
        if (point <= reached) ++passed, from = static_cast<float>(milestone.target());
        return point <= reached;
    });
    bool between = fillMode == ProgressMode::PercentMilestoneRelative && to > from;
    // With targets 10, 20 and 30, nothing claimed and a progress of 15, one target is passed and
    // half of the next stretch is done: (1 + 5 / 10) / 3 = 0.5. The plain mode leaves out the half
    // and gives 1 / 3.
    float further = between ? (progress - from) / (to - from) : 0;
    return std::clamp((passed + further) / static_cast<float>(_store.size()), 0.f, 1.f);
}

void RewardMilestones::updateClaimableList() {
    float progress = currentProgress();
    int32_t claimed = lastClaim();
    _claimableMilestones.clear();
    for (const Milestone& milestone : _store)
        if (milestone.isClaimable(claimed, progress)) _claimableMilestones.push_back(&milestone);
}

void RewardMilestones::updateProgress() {
    Milestones before = _claimableMilestones;
    updateClaimableList();
    std::vector<TypeRowPtr> fresh;
    // Comparing the pointers compares places in `_store`, so one pass over both lists finds the
    // new entries. A looping target that stays claimable from one point to the next is not
    // reported again.
    auto known = before.begin();  // both lists are in the track's order
    for (const Milestone* milestone : _claimableMilestones) {
        while (known != before.end() && *known < milestone) ++known;
        if (known == before.end() || *known != milestone) fresh.push_back(milestone->type());
    }
    Ref self(this);  // who listens may let go of the track
    if (!fresh.empty()) onClaimBecomeAvailable(fresh);
    if (self) onProgressUpdated();
}

void RewardMilestones::rowUpdated(TabulonRow*) {
    // Stores the new claim and compares the old one with it in one go, so changes to other columns
    // of the row end here.
    if (std::exchange(_lastClaim, lastClaim()) == lastClaim()) return;
    Ref self(this);
    // Comes before the event below, so that its listeners find the claimable list already matching
    // the new claim.
    updateProgress();
    if (self) onLastClaimUpdated();
}

// Claims

RewardMilestones::ClaimResult RewardMilestones::claim(int32_t target, ServerRequest::Callback callback,
                                                      bool convertItems, std::vector<int32_t>* milestoneIds) {
    // The checks stand before the insertion below, so a refusal leaves the caller's list as it
    // was.
    if (!_progressML->canAfford()) return NotCounting;
    if (_type->getInt("active") != 1) return Inactive;
    if (!_reqML->canAfford()) return RequirementUnmet;

    std::vector<int32_t> alone;
    std::vector<int32_t>& ids = milestoneIds ? *milestoneIds : alone;
    ids.insert(ids.begin(), id());
    // Captures the id by value and not the track, so the reply can still be handled when the track
    // is gone. The event is logged before the caller's callback runs.
    auto answered = [track = id(), target, callback = std::move(callback)](const ServerRequest& reply) {
        if (reply.wasSuccessful())
            AnalyticsManager::LogEvent("rewardMilestoneClaim",
                                       {{"rewardMilestoneType", track}, {"claimTarget", target}});
        if (callback) callback(reply);
    };
    ServerBase::RewardMilestonesClaim(ids, target, answered, Helpers::ServerAdditionalParameters(convertItems));
    onClaimStart();
    return Sent;
}

RewardMilestones::ClaimResult RewardMilestones::RewardMilestonesClaim(const std::vector<int32_t>& milestoneIds,
                                                                      int32_t target, ServerRequest::Callback callback,
                                                                      bool convertItems) {
    if (milestoneIds.empty()) return NoTrack;
    // Only the first track is looked at; the ids after it are sent along unchecked. An unknown
    // first id throws GameError from the constructor.
    RewardMilestones track(milestoneIds.front());
    if (track._type->getInt("active") != 1) return Inactive;
    if (!track._reqML->canAfford()) return RequirementUnmet;

    int32_t claimed = track.lastClaim();
    // Finds the first target that may still have something to claim. With single targets 10 and 20
    // and a last claim of 10 this is 20, and a count of 15 then ends in NotReached.
    auto open = std::find_if(track._store.begin(), track._store.end(), [=](const Milestone& milestone) {
        return milestone.loops() || claimed < milestone.target() || claimed < milestone.targetMax();
    });
    if (open == track._store.end()) return AllClaimed;
    if (GetLoopTarget(*open->type(), claimed) > track.getItemCount()) return NotReached;
    ServerBase::RewardMilestonesClaim(milestoneIds, target, std::move(callback),
                                      Helpers::ServerAdditionalParameters(convertItems));
    return Sent;
}

RewardMilestones::ClaimResult RewardMilestones::RewardMilestonesClaim(int32_t rewardMilestoneType, int32_t target,
                                                                      ServerRequest::Callback callback,
                                                                      bool convertItems) {
    return RewardMilestonesClaim(std::vector{rewardMilestoneType}, target, std::move(callback), convertItems);
}

// With target 10 and step 20, a last claim of 30 gives 10 + (20 / 20 + 1) * 20 = 50, and one of 5
// gives 10. A row without a step gives its target even when that is already claimed, unlike
// Milestone::getNextTarget, which then has no value.
int32_t RewardMilestones::GetLoopTarget(const TypeRow& data, int32_t lastClaim) {
    int32_t target = data.getInt("target"), step = data.getInt("loop_target");
    return step < 1 || lastClaim < target ? target : target + ((lastClaim - target) / step + 1) * step;
}

#include "sync/events/reward_milestones_sync.hpp"

#include "sync/detail/reading.hpp"

namespace {
struct EventTrack {
    explicit EventTrack(int32_t id)
        : row(TypeSelect::Select("reward_milestones", id)),
          modulus(row ? std::max(0, row->getInt("loop_modulus")) : 0),
          lastClaim(mirrors::myRows("reward_milestones").getOrCreate(id)->getInt("last_claim")) {
        for (TypeRow& target : TypeSelect::Select("reward_milestone_targets"))
            if (target.getInt("reward_milestone") == id) targets.push_back(target.shared());
    }
    bool loops(const TypeRow& target) const { return modulus > 0 && target.getInt("looping") == 1; }
    TabulonMLPtr progress() const { return row ? row->getZML("progress_ml") : TabulonML::Make(List()); }

    TypeRowPtr row;
    int32_t modulus, lastClaim;
    std::vector<TypeRowPtr> targets;
};

Text outOf(double progress, int32_t target) {
    return Convert::text(progress).string() + "/" + std::to_string(target);
}
}  // namespace

const ClassInfo RewardMilestonesSync::info("RewardMilestonesSync", &Component::info, makes<RewardMilestonesSync>());

RewardMilestonesSync::RewardMilestoneInfo RewardMilestonesSync::Info(int32_t rewardMilestoneTypeId) {
    EventTrack track(rewardMilestoneTypeId);
    RewardMilestoneInfo at;
    for (const TypeRowPtr& target : track.targets) {
        int32_t reached = target->getInt("target"), upcoming = reached;
        if (track.loops(*target) && reached <= track.lastClaim) {
            reached += (track.lastClaim - reached) / track.modulus * track.modulus;
            upcoming = reached + track.modulus;
        }
        if (reached <= track.lastClaim && (!at.current || reached > at.currentTarget)) {
            at.current = target;
            at.currentTarget = reached;
        }
        if (upcoming > track.lastClaim && (!at.next || upcoming < at.nextTarget)) {
            at.next = target;
            at.nextTarget = upcoming;
        }
    }
    at.progressML = track.progress();
    double progress = at.progressML->progress();
    int32_t stretch = at.nextTarget - at.currentTarget;
    if (stretch >= 1) {
        at.progressHumanPercent = static_cast<float>(progress - at.currentTarget) / static_cast<float>(stretch);
        at.totalProgressHumanPercent = static_cast<float>(progress) / static_cast<float>(at.nextTarget);
    }
    at.progressHumanText = outOf(progress - at.currentTarget, stretch);
    at.totalProgressHumanText = outOf(progress, at.nextTarget);
    return at;
}

std::vector<RewardMilestonesSync::Reward> RewardMilestonesSync::RewardList(int32_t rewardMilestoneTypeId,
                                                                           int32_t lookAheadLoops) {
    EventTrack track(rewardMilestoneTypeId);
    std::vector<Reward> rewards;
    bool allClaimed = true;
    for (int32_t pass = 0; allClaimed || lookAheadLoops >= 0; ++pass) {
        size_t before = rewards.size();
        for (const TypeRowPtr& target : track.targets) {
            if (pass > 0 && !track.loops(*target)) continue;
            int32_t value = target->getInt("target") + pass * track.modulus;
            rewards.push_back({target, value, track.lastClaim >= value});
            allClaimed = allClaimed && rewards.back().claimed;
        }
        if (rewards.size() == before) break;
        if (!allClaimed) --lookAheadLoops;
    }
    return rewards;
}

void RewardMilestonesSync::onStarted() {
    auto* events = object().get<EventSync>();
    if (!events) throw GameError("RewardMilestonesSync needs an EventSync beside it");
    gotEvents(events->events());
}

void RewardMilestonesSync::onDestroyed() {
    for (auto& dispatcher : _dispatchers) dispatcher->dispose();
}

void RewardMilestonesSync::gotEvents(const std::vector<EventSync::Event*>& events) {
    for (EventSync::Event* event : events)
        if (int32_t track = event->type() ? event->type()->getInt("reward_milestones") : 0;
            track >= 1 && event->running())
            _dispatchers.push_back(std::make_shared<RewardMilestoneDispatcher>(track));
    _gotRewards = true;
    for (const Action& waiting : std::exchange(_getDispatcher, {})) waiting();
}

RewardMilestonesSync::RewardMilestoneDispatcher* RewardMilestonesSync::find(int32_t rewardMilestoneId) const {
    for (auto& dispatcher : _dispatchers)
        if (dispatcher->_rewardMilestoneId == rewardMilestoneId) return dispatcher.get();
    return nullptr;
}

void RewardMilestonesSync::getRewardMilestoneDispatcher(int32_t rewardMilestoneId,
                                                        std::function<void(RewardMilestoneDispatcher*)> callback) {
    Action answer = [=, this] { callback(find(rewardMilestoneId)); };
    _gotRewards ? answer() : _getDispatcher.push_back(answer);
}

bool RewardMilestonesSync::getRewardMilestoneClaimable(int32_t rewardMilestoneId) const {
    RewardMilestoneDispatcher* dispatcher = find(rewardMilestoneId);
    return dispatcher && dispatcher->_isReadyForClaim;
}

void RewardMilestonesSync::forceUpdateClaimed() {
    for (auto& dispatcher : _dispatchers) dispatcher->forceUpdate();
}

RewardMilestonesSync::RewardMilestoneDispatcher::RewardMilestoneDispatcher(int32_t rewardMilestoneId)
    : _rewardMilestoneId(rewardMilestoneId),
      _ml(EventTrack(rewardMilestoneId).progress()),
      _isReadyForClaim(isReadyForClaim()) {
    _ml->activateEvents();
    _ml->onProgress.add(this, &RewardMilestoneDispatcher::updateProgress);
}

void RewardMilestonesSync::RewardMilestoneDispatcher::updateProgress(TabulonML&) {
    if (isReadyForClaim() != _isReadyForClaim) forceUpdate();
}

void RewardMilestonesSync::RewardMilestoneDispatcher::forceUpdate() {
    _isReadyForClaim = isReadyForClaim();
    onClaimedUpdated(_isReadyForClaim);
}

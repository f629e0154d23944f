/*
 * Looks up tracks for rules, which receive bare pointers; each track handed out is stored once in
 * _given, so its pointer stays valid as long as this object lives.
 */
#include "features/passes/track/track_answers.hpp"

#include <algorithm>

#include "framework/root/start_up.hpp"

MilestoneTrack* TrackAnswers::milestones(int32_t id) {
    RewardMilestonesPtr track;
    if (!guard("a rule about a track", [&] { track = RewardMilestones::GetRewardMilestones(id); })) return nullptr;
    if (std::find(_given.begin(), _given.end(), track) == _given.end()) _given.push_back(track);
    return track.get();
}

namespace {
const StartUp::Link<TrackLink, TrackAnswers> trackAnswers;
}

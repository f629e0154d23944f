/*
 * Keeps a grid of the club members who have claimed at least once in the given schedule, ordered
 * by claim_time. init() must come first, for its schedule id is what claimers() filters by; from
 * then on a change in the members table runs updateMembers(). That reduces the claimers to user
 * ids and counts, and has determineState() pick the state and rebuild the grid only when the
 * result differs from _shown.
 */
#include "features/clubs/areas/shared_club_completion_area.hpp"

#include "common/game/session.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "features/clubs/areas/chicklet_club_claimed.hpp"
#include "features/store/shop/open_shop.hpp"
#include "framework/lists/mono_tray2.hpp"

using Completed = SharedClubCompletionArea;

const ClassInfo Completed::info("SharedClubCompletionArea", &MonoStateMachine::info, makes<Completed>(),
                                {field("_gridClaimed2", &Completed::_gridClaimed2)},
                                {method("tapShop", &Completed::tapShop)});

class Completed::ParentState : public StateOf<Completed> {};
class Completed::StateEmpty : public ParentState {};
class Completed::StateMembers : public ParentState {};

void Completed::init(int32_t scheduleId) {
    _schedulerId = scheduleId;
    if (Alliance* club = Game::Me()->alliance())
        _following = (*club)["members"]->OnFrameAfterChange.add(this, [this] { updateMembers(); });
    updateMembers();
}

std::vector<TabulonRowPtr> Completed::claimers() const {
    Alliance* club = Game::Me()->alliance();
    if (!club) return {};
    std::vector<TabulonRowPtr> members = (*club)["members"]->sort<int64_t>("claim_time");
    std::erase_if(members, [this](auto& member) {
        return member->getInt("claim_schedule") != _schedulerId || member->getInt("claim_count") < 1;
    });
    return members;
}

void Completed::updateMembers() {
    List finishers;
    for (const TabulonRowPtr& member : claimers())
        finishers.add(List{member->getString("userid"), member->getInt("claim_count")});
    // Without the state() test, a club with no finishers would match the empty _shown on the first
    // run and never enter StateEmpty.
    if (state() && Value(finishers) == Value(_shown)) return;
    _shown = finishers;
    determineState();
}

void Completed::determineState() {
    std::vector<TabulonRowPtr> finishers = claimers();
    finishers.empty() ? (void)toState<StateEmpty>() : (void)toState<StateMembers>();
    _gridClaimed2->clear();
    _gridClaimed2->fillWithLazy<ChickletClubClaimed>(
        finishers, {}, [](ChickletClubClaimed& row, const TabulonRowPtr& member) {
            // Sibling index 0 becomes place 1.
            row.init(member, static_cast<int32_t>(row.object().siblingIndex()) + 1);
        });
}

void Completed::tapShop(int32_t tabId) {
    Helpers::OpenShop(tabId);
}

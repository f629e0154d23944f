#include "features/clubs/areas/shared_club_completion_area.hpp"

#include "common/game/session.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "features/clubs/calling/shared_club_card_area.hpp"
#include "features/social/avatar/shared_avatar.hpp"
#include "features/store/shop/open_shop.hpp"

using Completed = SharedClubCompletionArea;

const ClassInfo Completed::info("SharedClubCompletionArea", &MonoStateMachine::info, makes<Completed>(),
                                {field("_gridClaimed2", &Completed::_gridClaimed2)},
                                {method("tapShop", &Completed::tapShop)});

class Completed::ParentState : public StateOf<Completed> {};
class Completed::StateEmpty : public ParentState {};
class Completed::StateMembers : public ParentState {};

void Completed::init(int32_t scheduleId) {
    _schedulerId = scheduleId;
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
    std::vector<TabulonRowPtr> finishers = claimers();
    if (finishers.empty()) return (void)toState<StateEmpty>();
    toState<StateMembers>();
    _gridClaimed2->destroyChildren();
    for (const TabulonRowPtr& member : finishers)
        if (auto* avatar = SharedAvatarRound::Make(member->getString("userid")))
            avatar->object().setParent(_gridClaimed2.get());
}

void Completed::tapShop(int32_t tabId) {
    Helpers::OpenShop(tabId);
    SharedClubCardArea::StopAutoCall();
}

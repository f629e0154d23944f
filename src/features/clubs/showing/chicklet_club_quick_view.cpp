/*
 * Shows one club member with avatar, name and a look for his rank, and opens his profile on a tap.
 * init() has to come first, since it stores the id that tapMe() uses.
 */
#include "features/clubs/showing/chicklet_club_quick_view.hpp"

#include <array>

#include "data/live/authority_server.hpp"
#include "data/live/row.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "features/social/avatar/shared_avatar.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "framework/states/mono_state_machine.hpp"

using QuickView = ChickletClubQuickView;

const ClassInfo QuickView::info("ChickletClubQuickView", &MonoChicklet::info, makes<QuickView>(),
                                {field("_rankStateMachine", &QuickView::_rankStateMachine),
                                 field("_name", &QuickView::_name), field("_avatar", &QuickView::_avatar)},
                                {method("tapMe", &QuickView::tapMe)});

// These states hold no code; their types are the keys by which the state machine is told which
// look to take.
class QuickView::StateMember : public MonoState {};
class QuickView::StateSeniorMember : public MonoState {};
class QuickView::StateLeader : public MonoState {};
class QuickView::StateSeniorLeader : public MonoState {};

void QuickView::init(const TabulonRow& member) {
    // The order is the rank order: rank 1 takes index 0, the plain member, and rank 4 takes index
    // 3, the senior leader.
    const std::array looks{StateClass::of<StateMember>(), StateClass::of<StateSeniorMember>(),
                           StateClass::of<StateLeader>(), StateClass::of<StateSeniorLeader>()};
    _id = member.getString("userid");
    _avatar->process(_id);
    _name->setTypedText(member.getString("name"));
    int32_t rank = member.getInt("rank");
    // A rank outside 1 to 4 leaves the look as it is instead of reading past the array.
    if (rank >= 1 && rank <= std::ssize(looks)) _rankStateMachine->toState(looks[static_cast<size_t>(rank - 1)]);
}

void QuickView::tapMe() {
    ModalProfileV2::MakeOther(*TabulonAuthorityServer::Singleton().get<User>(_id));
}

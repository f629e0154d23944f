#include "features/clubs/areas/chicklet_club_claimed.hpp"

#include "base/text/format.hpp"
#include "common/format/durations.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "engine/text/rich_text.hpp"
#include "features/social/avatar/shared_avatar.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "net/pipeline/server_time.hpp"

using Claimed = ChickletClubClaimed;

const ClassInfo Claimed::info("ChickletClubClaimed", &MonoChicklet::info, makes<Claimed>(),
                              {field("_avatar", &Claimed::_avatar), field("_rank", &Claimed::_rank),
                               field("_timesClaimed", &Claimed::_timesClaimed),
                               field("_leaderIcon", &Claimed::_leaderIcon),
                               field("_playerCollectionCompleted", &Claimed::_playerCollectionCompleted),
                               field("_claimYes", &Claimed::_claimYes), field("_claimCancel", &Claimed::_claimCancel)},
                              {method("tapMe", &Claimed::tapMe), method("viewProfile", &Claimed::viewProfile)});

void Claimed::init(const TabulonRowPtr& member, int32_t rank) {
    _p = member;
    _place = rank;
    _who = TabulonAuthorityServer::Singleton().get<User>(member->getString("userid"));
    _timesClaimed->setText("x" + Format::grouped(member->getInt("claim_count")));
    _rank->setText(Format::grouped(rank));
    _leaderIcon->setActive(rank == 1);
    _avatar->process(member->getString("userid"));
}

void Claimed::tapMe() {
    int32_t times = _p->getInt("claim_count");
    StringLocalized count(times > 1 ? "Source.TIME_PLURAL" : "Source.TIME_SINGULAR", {Format::grouped(times)});
    StringLocalized message = _playerCollectionCompleted;
    message.apply({Markup::literal(_p->getString("name")), count.value(),
                   Helpers::TimeToHuman(std::max(1, ServerTime::Now() - _p->getInt("claim_time"))), _place});
    ModalConfirm1::Make(message, [this](ModalConfirm1& dialog) {
        dialog.initYesButtonText(_claimYes).initNoButtonText(_claimCancel);
        dialog.initNoButtonCallback(whileAlive(this, [this] { viewProfile(); }));
    });
}

void Claimed::viewProfile() {
    if (_who) ModalProfileV2::MakeOther(*_who);
}

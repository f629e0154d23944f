#include "features/clubs/members/chicklet_activity_log.hpp"

#include "common/game/session.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "features/clubs/members/club_log_line.hpp"
#include "features/social/profile/modal_profile_v2.hpp"

const ClassInfo ChickletActivityLog::info("ChickletActivityLog", &MonoChicklet::info, makes<ChickletActivityLog>(),
                                          {field("_log", &ChickletActivityLog::_log)},
                                          {method("tapUser", &ChickletActivityLog::tapUser)});

void ChickletActivityLog::initData(const Kept<TabulonRow>& row) {
    if (Alliance* club = Game::Me()->alliance()) _log->setText(clubLogLine(*row, *club));
}

void ChickletActivityLog::tapUser() {
    if (!_log->links().empty())
        ModalProfileV2::MakeOther(*TabulonAuthorityServer::Singleton().get<User>(_log->links().front()));
}

#include "features/clubs/contest/contest_rows.hpp"

#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "common/content/content_slot.hpp"
#include "common/game/session.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/draw/image.hpp"
#include "engine/text/label.hpp"
#include "features/clubs/showing/modal_club_card.hpp"
#include "features/social/avatar/shared_avatar.hpp"
#include "features/social/profile/modal_profile_v2.hpp"

using Contribution = ChickletClubVsClubContribs;
using ClubOfAllTime = ChickletClubLeaderboard;

const ClassInfo Contribution::info("ChickletClubVsClubContribs", &MonoChicklet::info, makes<Contribution>(),
                                   {field("_avatar", &Contribution::_avatar),
                                    field("_eventScore", &Contribution::_eventScore),
                                    field("_nameText", &Contribution::_nameText)},
                                   {method("tapMe", &Contribution::tapMe)});
const ClassInfo ClubOfAllTime::info("ChickletClubLeaderboard", &MonoChicklet::info, makes<ClubOfAllTime>(),
                                    {field("_highlight", &ClubOfAllTime::_highlight),
                                     field("_first", &ClubOfAllTime::_first), field("_second", &ClubOfAllTime::_second),
                                     field("_third", &ClubOfAllTime::_third), field("_t10", &ClubOfAllTime::_t10),
                                     field("_t25", &ClubOfAllTime::_t25), field("_name", &ClubOfAllTime::_name),
                                     field("_rank", &ClubOfAllTime::_rank)},
                                    {method("tapMe", &ClubOfAllTime::tapMe)});
const ClassInfo ClubMedalRow::info("ClubMedalRow", &MonoChicklet::info, makes<ClubMedalRow>(),
                                   {field("_picture", &ClubMedalRow::_picture), field("_name", &ClubMedalRow::_name),
                                    field("_payout", &ClubMedalRow::_payout)});

void Contribution::initData(const TabulonRowPtr& member) {
    _who = TabulonAuthorityServer::Singleton().get<User>(member->getString("userid"));
    _eventScore->setText(Format::grouped(member->getInt("event_score")));
    _nameText->setTypedText(member->getString("name"));
    _avatar->process(member->getString("userid"));
}
void Contribution::tapMe() {
    if (_who) ModalProfileV2::MakeOther(*_who);
}

void ClubOfAllTime::initData(const Map& leader) {
    _clubId = Convert::text(leader["userid"].none() ? leader["objectid"] : leader["userid"]);
    auto* club = TabulonAuthorityServer::Singleton().get<Alliance>(_clubId);
    Alliance* mine = Game::Me()->alliance();
    _highlight->setActive(mine && mine->id() == _clubId);
    _name->setTypedText(club->name());
    _rank->setText("#" + Format::grouped(leader["rank"].integer()));
    int32_t medal = 0;
    for (const Ref<Label>* count : {&_first, &_second, &_third, &_t10, &_t25}) {
        TabulonRowPtr won = (*club)["club_rewards"]->get(++medal);
        (*count)->setText(Format::grouped(won ? won->getInt("count") : 0));
    }
}
void ClubOfAllTime::tapMe() {
    if (!_clubId.empty() && _clubId != "0") ModalClubCard::Show(_clubId);
}

void ClubMedalRow::initData(const TypeRowPtr& medal) {
    Helpers::SetContent(_picture.get(), medal->getRaw("sprite"));
    _name->setText(medal->getString("name"));
    _payout->show(medal->getZML("payout"));
}

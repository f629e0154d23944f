#include "features/social/profile/shared_profile_club_info.hpp"

#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "common/content/content_slot.hpp"
#include "common/game/session.hpp"
#include "common/localization/string_localized.hpp"
#include "common/settings/settings.hpp"
#include "data/live/authority_server.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/text/label.hpp"
#include "engine/text/rich_text.hpp"
#include "features/clubs/showing/modal_club_card.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "net/commands/social/clubs.hpp"
#include "net/pipeline/server_request.hpp"

using ProfileClub = SharedProfileClubInfo;

const ClassInfo ProfileClub::info(
    "SharedProfileClubInfo", &MonoStateMachine::info, makes<ProfileClub>(),
    {field("_tiers", &ProfileClub::_tiers), field("_clubTierIcon", &ProfileClub::_clubTierIcon),
     field("_clubName", &ProfileClub::_clubName), field("_clubPointsDisplay", &ProfileClub::_clubPointsDisplay),
     field("_clubMembers", &ProfileClub::_clubMembers), field("_clubBallsCalled", &ProfileClub::_clubBallsCalled),
     field("_completedCollections", &ProfileClub::_completedCollections),
     field("_clubRankDisplay", &ProfileClub::_clubRankDisplay), field("_clubRankArea", &ProfileClub::_clubRankArea),
     field("_noClubText", &ProfileClub::_noClubText), field("_requirementsNotMet", &ProfileClub::_requirementsNotMet)},
    {method("tapClub", &ProfileClub::tapClub), method("tapFindClub", &ProfileClub::tapFindClub)});

class ProfileClub::ParentState : public StateOf<ProfileClub> {};
class ProfileClub::StateClub : public ParentState {
    void enter() override {
        _m->showClub();
        _m->setupCallback();
    }
};
class ProfileClub::StateMeNoClub : public ParentState {
    void enter() override { _m->setupCallback(); }
};
class ProfileClub::StateOtherNoClub : public ParentState {
    void enter() override {
        if (_m->_noClubText)
            _m->_noClubText->setText(
                StringLocalized("user_no_club", {Markup::literal(_m->_who->name().view())}).value());
        _m->setupCallback();
    }
};
class ProfileClub::StateNoReq : public ParentState {
    void enter() override {
        if (_m->_requirementsNotMet) _m->_requirementsNotMet->setText(StringLocalized("club_event_warning").value());
        _m->setupCallback();
    }
};

void ProfileClub::setupSelfProfile(User& who) {
    _who = &who;
    if (&who == Game::Me()) _rowChanges = who.defaultRow()->onUpdate.add(this, [this](TabulonRow*) { checkClub(); });
    checkClub();
}

void ProfileClub::setupOtherProfile(User& who, int32_t clubRank) {
    _who = &who;
    _clubRank = clubRank;
    clubId() > 0 ? (void)toState<StateClub>() : (void)toState<StateOtherNoClub>();
}

int32_t ProfileClub::clubId() const {
    return _who->getInt("alliance");
}

void ProfileClub::checkClub() {
    int32_t club = clubId();
    if (club == 0) return setNoClub();
    if (std::exchange(_alliance, club) == club) return;
    _clubRank = unknown;
    toState<StateClub>();
    Server::ClubCollection(false, whileAlive(this, [this](const ServerRequest& reply) { afterClubInfo(reply); }));
}

// He may have left it meanwhile.
void ProfileClub::afterClubInfo(const ServerRequest& reply) {
    if (clubId() == 0) return;
    _clubRank = Convert::integer32(reply["rankInfo"]["rank"]).value_or(0);
    toState<StateClub>();
    for (Object* late : {&_clubTierIcon->object(), _clubRankArea.get()}) tween::fadeTo(late, 1, 0.3).from(0);
}

void ProfileClub::setNoClub() {
    _alliance = 0;
    TabulonMLPtr requirement = Helpers::settingZML("alliance_join_req_ml");
    bool mayJoin = !requirement || requirement->canAfford();
    if (mayJoin && !state<StateMeNoClub>()) toState<StateMeNoClub>();
    if (!mayJoin && !state<StateNoReq>()) toState<StateNoReq>();
}

void ProfileClub::showClub() {
    auto& club = *TabulonAuthorityServer::Singleton().get<Alliance>(std::to_string(clubId()));
    auto show = [](const Ref<Label>& label, const Text& text) {
        if (label) label->setText(text);
    };
    auto stat = [&](const char* name) {
        TabulonRowPtr row = club["stats"]->get(name);
        return Format::grouped(row ? row->getLong("c") : 0);
    };
    if (_clubName) _clubName->setTypedText(club.name());
    show(_completedCollections, stat("collections_completed"));
    show(_clubBallsCalled, stat("club_balls_called"));
    show(_clubPointsDisplay, stat("event_score"));
    show(_clubMembers,
         std::to_string(club["members"]->count()) + "/" + Helpers::settingString("alliance_size", "").string());
    show(_clubRankDisplay, StringLocalized("club_place_this_week", {_clubRank}).value());
    if (_clubRankArea) _clubRankArea->setActive(_clubRank > 0);
    if (_clubTierIcon) _clubTierIcon->object().setActive(_clubRank != unknown);

    size_t tier = _clubRank < 1     ? 5
                  : _clubRank <= 3  ? static_cast<size_t>(_clubRank - 1)
                  : _clubRank <= 10 ? 3
                  : _clubRank <= 25 ? 4
                                    : 5;
    if (_clubTierIcon && tier < _tiers.size()) Helpers::SetContent(_clubTierIcon.get(), _tiers[tier]);
}

void ProfileClub::tapClub() {
    ModalClubCard::Show(std::to_string(clubId()));
}
void ProfileClub::tapFindClub() {
    MonoModal::Make("modal_alliance_search");
}

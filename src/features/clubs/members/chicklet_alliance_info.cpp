#include "features/clubs/members/chicklet_alliance_info.hpp"

#include <algorithm>
#include <array>

#include "common/analytics/analytics_manager.hpp"
#include "common/content/content_slot.hpp"
#include "common/format/durations.hpp"
#include "common/game/session.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_select.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/ui/selectable.hpp"
#include "features/clubs/hub/modal_club_view.hpp"
#include "features/clubs/members/modal_alliance_info.hpp"
#include "features/social/avatar/shared_avatar.hpp"
#include "features/social/friends/friend_manager.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/refusal.hpp"
#include "net/commands/social/clubs.hpp"
#include "net/pipeline/server_time.hpp"

using MemberRow = ChickletAllianceInfo;

const ClassInfo MemberRow::info("ChickletAllianceInfo", &MonoChicklet::info, makes<MemberRow>(),
                                {field("_textMemberOffline", &MemberRow::_textMemberOffline),
                                 field("_textMemberOnline", &MemberRow::_textMemberOnline),
                                 field("_textMemberBallsCalled", &MemberRow::_textMemberBallsCalled),
                                 field("_promoteButton", &MemberRow::_promoteButton),
                                 field("_demoteButton", &MemberRow::_demoteButton),
                                 field("_kickButton", &MemberRow::_kickButton),
                                 field("_cancelInvite", &MemberRow::_cancelInvite),
                                 field("_daubberHolder", &MemberRow::_daubberHolder),
                                 field("_clubBalls", &MemberRow::_clubBalls),
                                 field("_onlineStatus", &MemberRow::_onlineStatus),
                                 field("_active", &MemberRow::_active),
                                 field("_inActive", &MemberRow::_inActive),
                                 field("_isMe", &MemberRow::_isMe),
                                 field("_daubberIcon", &MemberRow::_daubberIcon),
                                 field("_avatar", &MemberRow::_avatar),
                                 field("_name", &MemberRow::_name),
                                 field("_rankName", &MemberRow::_rankName),
                                 field("_kickPlayerConfirm", &MemberRow::_kickPlayerConfirm),
                                 field("_promotePlayerConfirm", &MemberRow::_promotePlayerConfirm),
                                 field("_promotePlayerWarning", &MemberRow::_promotePlayerWarning),
                                 field("_promotePlayerCannotUndo", &MemberRow::_promotePlayerCannotUndo),
                                 field("_demotePlayerConfirm", &MemberRow::_demotePlayerConfirm),
                                 field("_cancelClubInvite", &MemberRow::_cancelClubInvite)},
                                {method("tapName", &MemberRow::tapName), method("tapPicFrame", &MemberRow::tapPicFrame),
                                 method("tapPromote", &MemberRow::tapPromote),
                                 method("tapDemote", &MemberRow::tapDemote), method("tapKick", &MemberRow::tapKick),
                                 method("tapCancel", &MemberRow::tapCancel)});

class MemberRow::StateMember : public MonoState {};
class MemberRow::StateSeniorMember : public MonoState {};
class MemberRow::StateLeader : public MonoState {};
class MemberRow::StateSeniorLeader : public MonoState {};
class MemberRow::StatePending : public MonoState {};

namespace {
Text rankName(int32_t rank) {
    TypeRowPtr type = TypeSelect::Select("alliance_ranks", rank);
    return type ? type->getString("name") : Text();
}
}  // namespace

// Filling

void MemberRow::initData(const Kept<TabulonRow>& row) {
    _tabulonRow = row;
    bool invited = row->rowSet().name() == "invites";
    _id = row->getString(invited ? "id" : "userid");
    _who = TabulonAuthorityServer::Singleton().get<User>(_id);
    Alliance* club = Game::Me()->alliance();
    _myUserRank = club ? TypeSelect::Select("alliance_ranks", club->rank()) : nullptr;
    showWho();
    restWhileAsked(*_promoteButton->get<Selectable>(), "AlliancesSetRank", {{"userid", _id}});
    restWhileAsked(*_demoteButton->get<Selectable>(), "AlliancesSetRank", {{"userid", _id}});
    restWhileAsked(*_kickButton->get<Selectable>(), "AlliancesKick", {{"userid", _id}});
    restWhileAsked(*_cancelInvite->get<Selectable>(), "AlliancesInviteCancel", {{"userid", _id}});
    invited ? showInvited() : showMember();
    if (invited)
        _following = row->rowSet().onDelete.add(this, [this](TabulonRow* gone) {
            if (gone == _tabulonRow.get()) remove();
        });
    else
        _following = row->onUpdate.add(this, [this](TabulonRow*) {
            showName();
            showMember();
        });
}

// The club hears of a new name before others do.
void MemberRow::showName() {
    bool listed = _tabulonRow->nativeData().has("name");
    _name->setTypedText(listed ? _tabulonRow->getString("name") : _who->name());
}

void MemberRow::showWho() {
    showName();
    _avatar->init(_who.get());
    TypeRowPtr dauber = _who->getActiveDaubber();
    _daubberHolder->setActive(dauber != nullptr);
    if (dauber) Helpers::SetContent(_daubberIcon.get(), dauber->getRaw("sprite"));
    if (_isMe) _isMe->setActive(_who == Game::Me());
}

void MemberRow::showMember() {
    constexpr int32_t stillHere = 600;
    setRank(_tabulonRow->getInt("rank"));
    // The club's room may still be loading, or have last week's before it when he wakes the game.
    int32_t shown = ModalClubView::Open() ? ModalClubView::Open()->scheduleId() : 0;
    int32_t week = std::max(shown, Game::Me()->personal()->getInt("club_card_schedule"));
    bool ofThisWeek = _tabulonRow->getInt("called_schedule") == week;
    _textMemberBallsCalled.apply({ofThisWeek ? _tabulonRow->getInt("called") : 0});

    int64_t away = ServerTime::Now() - _tabulonRow->getLong("last_active");
    bool here = away <= stillHere;
    _active->setActive(here);
    _inActive->setActive(!here);
    if (here)
        _textMemberOnline.apply({});
    else
        _textMemberOffline.apply({Helpers::TimeToHuman(static_cast<double>(away))});
    _clubBalls->setActive(true);
    _onlineStatus->setActive(_tabulonRow->nativeData().has("last_active") && !FriendManager::isBlocked(_id));
    _cancelInvite->setActive(false);
    determinePermissions();
}

void MemberRow::showInvited() {
    for (const auto& part : {_kickButton, _demoteButton, _promoteButton, _clubBalls, _onlineStatus})
        part->setActive(false);
    _cancelInvite->setActive(myRight("can_recruit") == 1);
    toState<StatePending>();
}

void MemberRow::setRank(int32_t rank) {
    const std::array looks{StateClass::of<StateMember>(), StateClass::of<StateSeniorMember>(),
                           StateClass::of<StateLeader>(), StateClass::of<StateSeniorLeader>()};
    _rank = rank;
    if (_rankName) _rankName->setText(rankName(rank));
    if (rank >= 1 && rank <= std::ssize(looks)) toState(looks[static_cast<size_t>(rank - 1)]);
}

int32_t MemberRow::userId() const {
    return Convert::integer32(Value(_id)).value_or(0);
}

int32_t MemberRow::myRight(std::string_view column) const {
    return _myUserRank ? _myUserRank->getInt(column) : 0;
}

// Where no more may hold a rank.
bool MemberRow::changesPlaces(int32_t rank) const {
    Alliance* club = Game::Me()->alliance();
    if (!club || !_myUserRank || _myUserRank->id() != rank) return false;
    int32_t most = _myUserRank->getInt("max_count");
    return most != -1 && std::cmp_greater_equal((*club)["members"]->where("rank", "=", rank)->count(), most);
}

// Nobody changes places with a regular: he would never give them back.
void MemberRow::determinePermissions() {
    bool other = _who != Game::Me();
    bool below = _rank <= myRight("can_demote_at");
    _kickButton->setActive(other && below);
    _demoteButton->setActive(other && below && _rank >= 2);
    bool stays = _who->getInt("regular") == 1 && changesPlaces(_rank + 1);
    _promoteButton->setActive(other && _rank < myRight("can_promote_to") && !stays);
}

// What the player may do

void MemberRow::tapName() {
    ModalProfileV2::MakeOther(*_who);
}

void MemberRow::tapPromote() {
    int32_t rank = _rank + 1, stillDemoted = 0;
    bool swaps = changesPlaces(rank);
    for (TypeRow& each : TypeSelect::Select("alliance_ranks"))
        stillDemoted = std::max(stillDemoted, each.getInt("can_demote_at"));

    auto add = [this](TextLocalized& sentence) { _promotePlayerConfirm.appendString(" " + sentence.value().string()); };
    _promotePlayerConfirm.apply({Markup::literal(_tabulonRow->getString("name").view()), rankName(rank)});
    if (swaps) {
        _promotePlayerWarning.apply({rankName(_rank)});
        add(_promotePlayerWarning);
    }
    if (rank > stillDemoted) add(_promotePlayerCannotUndo);
    Action promote = rankChange(rank, swaps);
    swaps ? ModalConfirm1::MakeParting(_promotePlayerConfirm, promote)
          : ModalConfirm1::Make(_promotePlayerConfirm, promote);
}

void MemberRow::tapDemote() {
    _demotePlayerConfirm.apply({Markup::literal(_tabulonRow->getString("name").view()), rankName(_rank - 1)});
    ModalConfirm1::MakeParting(_demotePlayerConfirm, rankChange(_rank - 1, false));
}

// With another rank of his own the player sees another dialog.
Action MemberRow::rankChange(int32_t rank, bool swaps) {
    auto answered = [row = Ref(this), swaps](const ServerRequest& reply) {
        if (!reply.wasSuccessful()) explainRefusal(reply);
        if (!row) return;
        auto* dialog = row->object().getAbove<ModalAllianceInfo>();
        if (reply.wasSuccessful() && swaps && dialog) return dialog->close();
        row->setRank(row->_tabulonRow->getInt("rank"));
        row->determinePermissions();
    };
    return [id = userId(), rank, answered] { ServerBase::AlliancesSetRank(id, rank, answered); };
}

void MemberRow::tapKick() {
    _kickPlayerConfirm.apply({Markup::literal(_tabulonRow->getString("name").view())});
    auto answered = [row = Ref(this), id = _id](const ServerRequest& reply) {
        if (!reply.wasSuccessful()) return explainRefusal(reply);
        AnalyticsManager::LogEvent("kickedClubMember", {{"removedID", id}});
        if (row) row->remove();
    };
    ModalConfirm1::MakeParting(_kickPlayerConfirm,
                               [id = userId(), answered] { ServerBase::AlliancesKick(id, answered); });
}

void MemberRow::tapCancel() {
    StringLocalized question = _cancelClubInvite;
    int64_t mayAgain = _tabulonRow->getLong("send_time") + Helpers::settingInt(Constants::Settings::ClubInviteInterval);
    if (auto left = static_cast<double>(mayAgain - ServerTime::Now()); left > 0) {
        StringLocalized warning("club_invited_again", {Helpers::TimeToHuman(left)});
        question.appendString(" " + warning.value().string());
    }
    auto answered = [](const ServerRequest& reply) {
        if (!reply.wasSuccessful()) explainRefusal(reply);
    };
    ModalConfirm1::MakeParting(question,
                               [id = userId(), answered] { ServerBase::AlliancesInviteCancel(id, answered); });
}

void MemberRow::remove() {
    if (auto* dialog = object().getAbove<ModalAllianceInfo>()) dialog->updateMemberCount();
    object().destroy();
}

#include "features/clubs/members/modal_alliance_info.hpp"

#include <algorithm>

#include "common/analytics/analytics_manager.hpp"
#include "common/game/session.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/ui/input_field.hpp"
#include "features/clubs/joining/club_invitation.hpp"
#include "features/clubs/members/chicklet_activity_log.hpp"
#include "features/clubs/members/chicklet_alliance_info.hpp"
#include "features/clubs/showing/club_description.hpp"
#include "features/social/people/chicklet_user_search.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/buttons/toggle_state_button.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/screens/context.hpp"
#include "framework/standard_dialogs/modal_set_field.hpp"
#include "framework/tabs/shared_tab.hpp"
#include "net/commands/social/clubs.hpp"
#include "sync/club/alliance_sync.hpp"

using ClubInfo = ModalAllianceInfo;

const ClassInfo ClubInfo::info(
    "ModalAllianceInfo", &MonoModalAnimated::info, makes<ClubInfo>(),
    {field("_textMembers", &ClubInfo::_textMembers),
     field("_textPlacesAvailable", &ClubInfo::_textPlacesAvailable),
     field("_tabs", &ClubInfo::_tabs),
     field("_recruitTab", &ClubInfo::_recruitTab),
     field("_members", &ClubInfo::_members),
     field("_users2", &ClubInfo::_users2),
     field("_logTray2", &ClubInfo::_logTray2),
     field("_textActivityEmpty", &ClubInfo::_textActivityEmpty),
     field("_name", &ClubInfo::_name),
     field("_description", &ClubInfo::_description),
     field("_descriptionPrivate", &ClubInfo::_descriptionPrivate),
     field("_descriptionPrivateAuthor", &ClubInfo::_descriptionPrivateAuthor),
     field("_noDescriptionPrivate", &ClubInfo::_noDescriptionPrivate),
     field("_minLevel", &ClubInfo::_minLevel),
     field("_editNameButton", &ClubInfo::_editNameButton),
     field("_editMinLevelButton", &ClubInfo::_editMinLevelButton),
     field("_editDescriptionButton", &ClubInfo::_editDescriptionButton),
     field("_editPrivateDescriptionButton", &ClubInfo::_editPrivateDescriptionButton),
     field("_toggleGroup", &ClubInfo::_toggleGroup),
     field("_toggleOpen", &ClubInfo::_toggleOpen),
     field("_toggleInvite", &ClubInfo::_toggleInvite),
     field("_toggleClose", &ClubInfo::_toggleClose),
     field("_radioButtonArea", &ClubInfo::_radioButtonArea),
     field("_optionsArea", &ClubInfo::_optionsArea),
     field("_rightSide", &ClubInfo::_rightSide),
     field("_ruleShown", &ClubInfo::_ruleShown),
     field("_passcodeArea", &ClubInfo::_passcodeArea),
     field("_passcodeButton", &ClubInfo::_passcodeButton),
     field("_leaveButton", &ClubInfo::_leaveButton),
     field("_passcode", &ClubInfo::_passcode),
     field("_userSearch", &ClubInfo::_userSearch),
     field("_searching", &ClubInfo::_searching),
     field("_nobodyFound", &ClubInfo::_nobodyFound),
     field("_recruitmentPanel", &ClubInfo::_recruitmentPanel),
     field("_isClosed", &ClubInfo::_isClosed),
     field("_leaveClubConfirm", &ClubInfo::_leaveClubConfirm),
     field("_leaveClubDelete", &ClubInfo::_leaveClubDelete),
     field("_resetPassCode", &ClubInfo::_resetPassCode),
     field("_inviteByPassCodeInfo", &ClubInfo::_inviteByPassCodeInfo)},
    {method("tapMembers", &ClubInfo::tapMembers), method("tapRecruit", &ClubInfo::tapRecruit),
     method("tapInfo", &ClubInfo::tapInfo), method("tapLog", &ClubInfo::tapLog),
     method("showMembers", &ClubInfo::showMembers), method("showInfo", &ClubInfo::showInfo),
     method("tapSearchUsers", &ClubInfo::tapSearchUsers), method("tapEditName", &ClubInfo::tapEditName),
     method("tapEditDescription", &ClubInfo::tapEditDescription),
     method("tapEditDescriptionPrivate", &ClubInfo::tapEditDescriptionPrivate),
     method("tapEditMinLevel", &ClubInfo::tapEditMinLevel), method("tapPasscodeHelp", &ClubInfo::tapPasscodeHelp),
     method("tapResetPasscode", &ClubInfo::tapResetPasscode), method("tapLeave", &ClubInfo::tapLeave)});

namespace {
enum JoinRules : int32_t { Open, ByInvitation, Closed };

Alliance* myClub() {
    return Game::Me()->alliance();
}
int32_t chairs() {
    return Helpers::settingInt("alliance_size", 0);
}
int32_t memberCount() {
    return static_cast<int32_t>((*myClub())["members"]->count());
}
}  // namespace

// The pages

class ClubInfo::ParentState : public StateOf<ClubInfo> {};
class ClubInfo::StateLoading : public ParentState {};
class ClubInfo::StateRecruit : public ParentState {};
class ClubInfo::StateMembers : public ParentState {
    void enter() override { _m->fillMembers(); }
};
class ClubInfo::StateInfo : public ParentState {
    void enter() override {
        _m->selectRule();
        _m->_toggleGroup->onToggleChanged.add(this, [this](ToggleStateButton&) { _m->tapEditPermissions(); });
    }
};
class ClubInfo::StateLog : public ParentState {
    void enter() override { _m->fillLog(); }
};

void ClubInfo::tapMembers() {
    toState<StateMembers>();
}
void ClubInfo::tapRecruit() {
    toState<StateRecruit>();
}
void ClubInfo::tapInfo() {
    toState<StateInfo>();
}
void ClubInfo::tapLog() {
    toState<StateLog>();
}

// Opening

void ClubInfo::Make(Step<ModalAllianceInfo> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalAllianceInfo>(std::move(initialization), prefabKey);
}

void ClubInfo::make() {
    MonoModalAnimated::make();
    toState<StateLoading>();
    auto* mirror = Context::Get<AllianceSync>();
    if (!mirror || !myClub()) return close();
    _userSearch->onSubmit.add(this, [this](const std::string&) { tapSearchUsers(); });
    restWhileAsked(*_leaveButton, "AlliancesLeave");
    restWhileAsked(*_passcodeButton->get<Selectable>(), "AlliancesPasscodeReset");
    showClub();  // as the device knows it
    mirror->getSyncRequest(whileAlive(this, [this](const ServerRequest& reply) { gotClub(reply); }));
}

void ClubInfo::gotClub(const ServerRequest& reply) {
    if (closing()) return;
    if (!myClub()) return close();  // he has just left it, and needs no apology
    if (!reply.wasSuccessful()) {
        explainRefusal(reply);
        return close();
    }
    showClub();
    _passcodeListener = myClub()->defaultRow()->onUpdate.add(this, [this](TabulonRow*) { clubChanged(); });
    _messageListener = (*myClub())["personal"]->onUpdate.add(this, [this](TabulonRow*) { clubChanged(); });
    _clubListener = Game::Me()->defaultRow()->onUpdate.add(this, [this, shown = myClub()->id()](TabulonRow*) {
        if (myClub() && myClub()->id() == shown) return;
        CloseModalsOfType<ModalSetField>();  // nobody waits for those words any more
        close();                             // he was seen to the door, or has gone to another
    });
    (*myClub())["members"]->OnFrameAfterChange.add(this, [this] { membersChanged(); });
    (*myClub())["activity_log"]->OnFrameAfterChange.add(this, [this] {
        if (state<StateLog>()) fillLog();
    });
    SharedTabController::Make(_tabs, *_tabs.at(0));
}

void ClubInfo::showClub() {
    _rankPermissions = TypeSelect::Select("alliance_ranks", myClub()->rank());
    _joinRules = myClub()->joinRules();
    showTexts();
    applyRank();
    updateMemberCount();
    updatePasscode();
}

// What somebody else has written meanwhile is shown at once, or the next save would undo it.
void ClubInfo::clubChanged() {
    updatePasscode();
    if (!myClub() || state<StateLoading>()) return;
    _joinRules = myClub()->joinRules();
    showTexts();
    showRule();
    applyRecruitment();
    if (state<StateInfo>()) selectRule();
}

void ClubInfo::showTexts() {
    Alliance& club = *myClub();
    _name->setTypedText(club.name());
    showDescription(club, *_description);
    _descriptionPrivate->setTypedText(club.descriptionPrivate());
    _noDescriptionPrivate->setActive(club.descriptionPrivate().empty());
    _minLevel->setText(std::to_string(club.minLevel()));
    TabulonRowPtr author = club["members"]->get(club.descriptionPrivateAuthor());
    _descriptionPrivateAuthor->setTypedText(author ? "– " + author->getString("name").string() : Text());
}

bool ClubInfo::mayDo(std::string_view right) const {
    return _rankPermissions && _rankPermissions->getInt(right) == 1;
}

void ClubInfo::applyRank() {
    bool recruits = mayDo("can_recruit") && !Helpers::settingBool("disable_club_invite", false);
    _recruitTab->setActive(recruits);
    _rightSide->setActive(mayDo("see_passcode"));
    _optionsArea->setActive(mayDo("edit_join_rules"));
    _ruleShown->object().parent()->setActive(!mayDo("edit_join_rules"));
    showRule();
    // These two rights are named the other way round.
    _editPrivateDescriptionButton->object().setActive(mayDo("edit_description"));
    _editDescriptionButton->object().setActive(mayDo("edit_news"));
    _editNameButton->object().setActive(mayDo("edit_name"));
    _editMinLevelButton->object().setActive(mayDo("edit_min_level"));
    for (auto* toggle : _radioButtonArea->getAllBelow<ToggleStateButton>()) toggle->setInteractable(mayDo("edit_name"));
}

void ClubInfo::applyRecruitment() {
    bool takesIn = myClub() && takesGuests(*myClub());
    _recruitmentPanel->setActive(takesIn);
    _isClosed->setActive(!takesIn);
}

void ClubInfo::updatePasscode() {
    if (!myClub()) return;
    bool byInvitation = myClub()->joinRules() == ByInvitation;
    _passcodeArea->setActive(byInvitation && mayDo("see_passcode"));
    _passcodeButton->setActive(byInvitation && mayDo("reset_passcode"));
    Text passcode = myClub()->passcode();
    _passcode->setTypedText(passcode == "0" ? Text() : passcode);
}

// Members

void ClubInfo::fillMembers() {
    if (!myClub()) return;
    size_t atOnce = _members->object().childCount();  // else the list is empty for a frame, and he loses his place
    _members->clear();
    TabulonRowSet& members = *(*myClub())["members"];
    _shownMembers = memberIds();
    std::vector<TabulonRowPtr> rows = members.sort("last_active", TabulonRowSet::Order::Descending);
    for (TabulonRow& invitation : (*myClub())["invites"])
        if (!members.get(invitation.getString("id"))) rows.push_back(invitation.shared_from_this());
    auto initialize = [](ChickletAllianceInfo& row, const TabulonRowPtr& member) { row.initData(member); };
    auto later = rows.begin() + static_cast<std::ptrdiff_t>(std::min(atOnce, rows.size()));
    _members->fillWith<ChickletAllianceInfo>(std::vector(rows.begin(), later), initialize);
    _members->fillWithLazy<ChickletAllianceInfo>(std::vector(later, rows.end()), {}, initialize);
    updateMemberCount();
}

List ClubInfo::memberIds() const {
    List ids;
    if (myClub())
        for (TabulonRow& member : (*myClub())["members"]) ids.add(member.rowKey());
    return ids;
}

// The list stays where it was scrolled to unless somebody came or went, or the player himself has another rank.
void ClubInfo::membersChanged() {
    bool same = Value(memberIds()) == Value(_shownMembers);
    if (myClub() && _rankPermissions && myClub()->rank() != _rankPermissions->id()) {
        _rankPermissions = TypeSelect::Select("alliance_ranks", myClub()->rank());
        applyRank();
        if (state<StateRecruit>() && !_recruitTab->activeSelf()) _tabs.at(0)->selectTab();
        same = false;
    }
    state<StateMembers>() && !same ? fillMembers() : updateMemberCount();
}

void ClubInfo::updateMemberCount() {
    if (!myClub()) return;
    _textMembers.apply({memberCount(), chairs()});
    _textPlacesAvailable.apply({std::max(0, chairs() - memberCount()), chairs()});
    applyRecruitment();
}

void ClubInfo::tapSearchUsers() {
    constexpr int32_t howMany = 24;
    _users2->startAnew();
    _nobodyFound->setActive(false);
    int32_t search = ++_searches;
    Text query = _userSearch->trimmed();
    _searching->setActive(!query.empty());
    if (query.empty()) return;
    ServerBase::AlliancesRecruitUserSearch(query, howMany, whileAlive(this, [this, search](const ServerRequest& reply) {
                                               if (search != _searches) return;
                                               _searching->setActive(false);
                                               const List* results = foundBy(reply);
                                               _nobodyFound->setActive(results && results->empty());
                                               if (results)
                                                   _users2->fillWith<ChickletUserSearch>(
                                                       *results, [](ChickletUserSearch& row, const Value& result) {
                                                           if (const Map* found = result.ifMap())
                                                               row.initialize(*found);
                                                       });
                                           }));
}

void ClubInfo::fillLog() {
    _logTray2->clear();
    if (!myClub()) return;
    std::vector<TabulonRowPtr> entries = (*myClub())["activity_log"]->sort("time", TabulonRowSet::Order::Descending);
    _textActivityEmpty->setActive(entries.empty());
    _logTray2->fillWith<ChickletActivityLog>(
        entries, [](ChickletActivityLog& line, const TabulonRowPtr& entry) { line.initData(entry); });
}

// Who may join

void ClubInfo::selectRule() {
    const Ref<ToggleStateButton>& chosen = _joinRules == Closed         ? _toggleClose
                                           : _joinRules == ByInvitation ? _toggleInvite
                                                                        : _toggleOpen;
    _toggleGroup->setToggle(chosen.get());
}

void ClubInfo::showRule() {
    constexpr const char* names[] = {"club_join_open", "club_join_invite", "club_join_closed"};
    if (_joinRules >= Open && _joinRules <= Closed) _ruleShown->setText(StringLocalized(names[_joinRules]).value());
}

void ClubInfo::tapEditPermissions() {
    int32_t chosen = _toggleOpen->toggleState()     ? Open
                     : _toggleInvite->toggleState() ? ByInvitation
                     : _toggleClose->toggleState()  ? Closed
                                                    : _joinRules;
    if (chosen == _joinRules) return;
    save({}, {}, {}, chosen, [] {});
}

// Its texts

// Only what has changed goes out: somebody else who leads the club may have written the rest meanwhile.
void ClubInfo::save(const Words& name, const Words& description, const Words& message, std::optional<int32_t> joinRules,
                    Action again) {
    constexpr int rude = -5, nameTaken = -6;
    toState<StateLoading>();
    ServerBase::AlliancesUpdateInfo(
        name, description, message, joinRules, [self = Ref(this), again](const ServerRequest& reply) {
            if (!myClub()) return;
            bool here = self && !self->closing();
            if (here) {
                self->saved();
                self->clubChanged();
            }
            if (reply.wasSuccessful()) return;
            if (here) again();
            explainRefusal(reply, {{rude, "filtered_name_warning"}, {nameTaken, "alliance_name_taken"}});
        });
}

// What he leaves as it was is not saved: it may have been written anew since he opened it.
void ClubInfo::edit(const Text& title, const Text& written, const Label& shown, const char* longest,
                    const char* shortest, std::function<void(const Text&)> save) {
    bool line = shortest != nullptr;
    ModalSetField::Make(written, StringLocalized(title).value(),
                        whileAlive(this,
                                   [save = std::move(save), before = shown.text()](const Text& text) {
                                       if (text != before) save(text);
                                   }),
                        line ? ModalSetField::EditType::SingleLine : ModalSetField::EditType::MultiLine,
                        Helpers::settingInt(longest, 0), line ? Helpers::settingInt(shortest, 0) : -1);
}

// What was refused is still in the field.
void ClubInfo::editName(const Text& written) {
    edit("change_club_name", written, *_name, "alliance_name_max", "alliance_name_min",
         [this](const Text& name) { save(name, {}, {}, {}, [this, name] { editName(name); }); });
}
void ClubInfo::editDescription(const Text& written) {
    edit("change_club_description", written, *_description, "alliance_desc_public_max", nullptr,
         [this](const Text& text) { save({}, text, {}, {}, [this, text] { editDescription(text); }); });
}
void ClubInfo::editMessage(const Text& written) {
    edit("change_club_message", written, *_descriptionPrivate, "alliance_desc_private_max", nullptr,
         [this](const Text& text) { save({}, {}, text, {}, [this, text] { editMessage(text); }); });
}

// Who has turned to another page meanwhile stays there.
void ClubInfo::saved() {
    if (state<StateLoading>()) toState<StateInfo>();
}

void ClubInfo::tapEditName() {
    editName(_name->text());
}
void ClubInfo::tapEditDescription() {
    editDescription(_description->text());
}
void ClubInfo::tapEditDescriptionPrivate() {
    editMessage(_descriptionPrivate->text());
}

void ClubInfo::tapEditMinLevel() {
    TypeRowPtr highest = TypeSelect::Select("levels")->last();
    ModalSetField::Make(_minLevel->text(), StringLocalized("change_minimum_level").value(),
                        whileAlive(this,
                                   [this, before = _minLevel->text()](const Text& level) {
                                       if (level != before) saveMinLevel(level);
                                   }),
                        ModalSetField::EditType::Integer, highest ? highest->id() : -1, 0);
}

void ClubInfo::saveMinLevel(const Text& level) {
    _minLevel->setText(level);
    toState<StateLoading>();
    ServerBase::AlliancesUpdateMinLevel(Convert::integer32(Value(level)).value_or(0),
                                        [self = Ref(this)](const ServerRequest& reply) {
                                            if (!myClub()) return;
                                            if (!reply.wasSuccessful())
                                                ModalMessage::Make(StringLocalized("save_club_min_level_fail"));
                                            if (!self || self->closing()) return;
                                            self->showTexts();
                                            self->saved();
                                        });
}

// The passcode, and the way out

void ClubInfo::tapPasscodeHelp() {
    ModalMessage::Make(_inviteByPassCodeInfo);
}

void ClubInfo::tapResetPasscode() {
    auto answered = [self = Ref(this)](const ServerRequest& reply) {
        if (!reply.wasSuccessful()) explainRefusal(reply);
        if (self) self->updatePasscode();
    };
    ModalConfirm1::MakeParting(_resetPassCode,
                               whileAlive(this, [answered] { ServerBase::AlliancesPasscodeReset(answered); }));
}

// The hub closes by itself when the player is in no club any more.
void ClubInfo::tapLeave() {
    if (!myClub()) return;
    bool closes = myClub()->endsWithMe();
    StringLocalized question = closes ? _leaveClubDelete : _leaveClubConfirm;
    if (!closes) warnOfLeaving(question);
    Action leave = whileAlive(this, [this] {
        _passcodeListener.disconnect();
        _messageListener.disconnect();
        ServerBase::AlliancesLeave([](const ServerRequest& reply) {
            if (!reply.wasSuccessful()) explainRefusal(reply);
        });
        AnalyticsManager::LogEvent("leavesClub", {{"allianceID", Game::Me()->getInt("alliance")}});
        close();
    });
    ModalConfirm1::MakeParting(question, leave);
}

namespace {
const DialogSample clubInfoSample("modal_alliance_info", [] { ClubInfo::Make(); });
}  // namespace

#pragma once

#include "common/localization/text_localized.hpp"
#include "data/types/type_row.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class InputField;
class MonoTray2;
class ServerRequest;
class SharedTab;
class ToggleStateButton;
class ToggleStateGroup;

// A club as its members see it: who is in it, whom they could invite, what it says of itself, and what has happened.
// What a member may do here depends on his rank, a row of "alliance_ranks"; the server checks it once more.
class ModalAllianceInfo : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalAllianceInfo> initialization = {}, const Text& prefabKey = "modal_alliance_info");
    void make() override;

    // The tabs.
    void tapMembers();
    void tapRecruit();
    void tapInfo();
    void tapLog();
    void showMembers() { tapMembers(); }
    void showInfo() { tapInfo(); }

    void updateMemberCount();
    void tapSearchUsers();

    // What the club says of itself.
    void tapEditName();
    void tapEditDescription();
    void tapEditDescriptionPrivate();
    void tapEditMinLevel();
    void tapEditPermissions();  // the rule for joining was changed
    void tapPasscodeHelp();
    void tapResetPasscode();
    void tapLeave();

private:
    class ParentState;
    class StateLoading;
    class StateMembers;
    class StateRecruit;
    class StateInfo;
    class StateLog;

    void gotClub(const ServerRequest& reply);
    void showClub();
    void clubChanged();
    void showTexts();
    void applyRank();
    void applyRecruitment();
    void updatePasscode();
    bool mayDo(std::string_view right) const;

    void fillMembers();
    void membersChanged();
    List memberIds() const;
    void fillLog();
    void selectRule();
    void showRule();

    using Words = std::optional<Text>;
    void save(const Words& name, const Words& description, const Words& message, std::optional<int32_t> joinRules,
              Action again);  // after a refusal
    void saved();
    void editName(const Text& written);
    void editDescription(const Text& written);
    void editMessage(const Text& written);
    void saveMinLevel(const Text& level);
    void edit(const Text& title, const Text& written, const Label& shown, const char* longest, const char* shortest,
              std::function<void(const Text&)> save);

    // Authored.
    TextLocalized _textMembers, _textPlacesAvailable;
    std::vector<Ref<SharedTab>> _tabs;  // the first is shown first
    Ref<Object> _recruitTab;
    Ref<MonoTray2> _members, _users2, _logTray2;
    Ref<Object> _textActivityEmpty;

    Ref<Label> _name, _description, _descriptionPrivate, _descriptionPrivateAuthor, _minLevel;
    Ref<Object> _noDescriptionPrivate;
    Ref<Button> _editNameButton, _editMinLevelButton, _editDescriptionButton, _editPrivateDescriptionButton;
    Ref<Button> _leaveButton;
    Ref<ToggleStateGroup> _toggleGroup;
    Ref<ToggleStateButton> _toggleOpen, _toggleInvite, _toggleClose;
    Ref<Object> _radioButtonArea, _optionsArea, _rightSide;
    Ref<Label> _ruleShown;  // for those who may not choose it, on a plate of its own
    Ref<Object> _passcodeArea, _passcodeButton;
    Ref<Label> _passcode;

    Ref<InputField> _userSearch;
    Ref<Object> _searching, _nobodyFound, _recruitmentPanel;
    Ref<Object> _isClosed;  // in place of the panel
    TextLocalized _leaveClubConfirm, _leaveClubDelete, _resetPassCode, _inviteByPassCodeInfo;

    int32_t _joinRules = 0;
    TypeRowPtr _rankPermissions;
    ScopedConnection _passcodeListener, _messageListener, _clubListener;
    List _shownMembers;
    int32_t _searches = 0;  // only the last one's answer counts
};

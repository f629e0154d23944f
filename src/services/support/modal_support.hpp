#pragma once

#include "common/localization/text_localized.hpp"
#include "data/types/type_row.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"
#include "services/support/support_manager.hpp"

class Button;
class Dropdown;
class InputField;
class ServerRequest;

// A letter to those who help: a topic, an address for the answer, a subject and a message. It stays open, with all that
// was written, until the server has taken it.
class ModalSupport : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static constexpr int32_t ReportUserTypeId = 8;

    static void Make(Step<ModalSupport> afterMake = {});
    void make() override;
    void processInput() override;                     // first closes the list of topics
    void setBlockOrReportUser(const Reported& whom);  // chooses that topic, and names him

    void tapFAQ();
    void tapSend();

private:
    class StateReady;
    class StateSending;

    Text draft(const char* part) const;
    void setDropDownOptions();
    Reported reported() const;
    void tapIssueDropdown(int index);
    void emailFieldEdited();
    void messageEdited();
    void checkSend();
    void send();
    void refuse(const StringLocalized& why);

    // Authored.
    Ref<InputField> _email, _subject, _message;
    Ref<Dropdown> _issue;
    Ref<Label> _charactersRemaining;
    Ref<Button> _sendButton;
    TextLocalized _selectIssueWarningText, _invalidEmailWarningText, _noTextWarningText, _messageSentText;

    int32_t _issueId = -1;
    int32_t _minSubjectLength = 1, _minMessageLength = 1;
    bool _localizationsReady = true;
    ScopedConnection _localizationsCome;
    std::vector<TypeRowPtr> _validTypeRows;  // the topics that are offered, in their order
    int32_t _reportUserIndex = 0;
    Reported _reported;
};

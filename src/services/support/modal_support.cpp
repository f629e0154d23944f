#include "services/support/modal_support.hpp"

#include "base/text/elements.hpp"
#include "base/value/convert.hpp"
#include "common/base/texts.hpp"
#include "common/localization/localizations.hpp"
#include "common/platform/navigation.hpp"
#include "common/settings/settings.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/input/input.hpp"
#include "engine/ui/dropdown.hpp"
#include "engine/ui/input_field.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/dialogs/find_dialog.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/root/game.hpp"
#include "framework/standard_dialogs/draft.hpp"
#include "net/commands/account/profile.hpp"

const ClassInfo ModalSupport::info("ModalSupport", &MonoModalAnimated::info, makes<ModalSupport>(),
                                   {field("_email", &ModalSupport::_email), field("_subject", &ModalSupport::_subject),
                                    field("_message", &ModalSupport::_message), field("_issue", &ModalSupport::_issue),
                                    field("_charactersRemaining", &ModalSupport::_charactersRemaining),
                                    field("_sendButton", &ModalSupport::_sendButton),
                                    field("_selectIssueWarningText", &ModalSupport::_selectIssueWarningText),
                                    field("_invalidEmailWarningText", &ModalSupport::_invalidEmailWarningText),
                                    field("_noTextWarningText", &ModalSupport::_noTextWarningText),
                                    field("_messageSentText", &ModalSupport::_messageSentText)},
                                   {method("tapFAQ", &ModalSupport::tapFAQ),
                                    method("tapSend", &ModalSupport::tapSend)});

class ModalSupport::StateReady : public MonoState {};

class ModalSupport::StateSending : public StateOf<ModalSupport> {
    void enter() override { _m->send(); }
};

void ModalSupport::Make(Step<ModalSupport> afterMake) {
    if (findDialog<ModalSupport>()) return;
    MonoModal::Make<ModalSupport>({}, "modal_support", [afterMake](ModalSupport& form) {
        if (afterMake) afterMake(form);
        keepDraft(*form._email, "address for support");  // also for the next letter
        keepDraft(*form._subject, form.draft("subject"));
        keepDraft(*form._message, form.draft("message"));
    });
}

// What he writes about a player is another letter than what he has begun before.
Text ModalSupport::draft(const char* part) const {
    return std::string(part) + " to support " + _reported.player.string();
}

void ModalSupport::make() {
    MonoModalAnimated::make();
    _sendButton->setInteractable(false);
    restWhileAsked(*_sendButton, "SupportDeskTicketCreate");
    TabulonRowPtr personal = Game::Me() ? Game::Me()->personal() : nullptr;
    if (Text known = personal ? personal->getString("email") : Text("0"); known != "0") _email->setText(known.string());

    _validTypeRows = TypeSelect::Select("support_categories")->where("visible", "=", 1)->sort("sort_order");
    _issueId = _validTypeRows.empty() ? -1 : _validTypeRows.front()->id();
    _localizationsReady = Localizations2::Initialized();
    _issue->setChoices({StringLocalized("support_topic_choose").value()});  // until the others are there
    if (_localizationsReady)
        setDropDownOptions();
    else
        _localizationsCome = Localizations2::OnInitialized->add([this] { setDropDownOptions(); });

    _issue->onChange.add(this, &ModalSupport::tapIssueDropdown);
    _email->onEndEdit.add(this, [this](const std::string&) { emailFieldEdited(); });
    for (InputField* field : {_email.get(), _subject.get()})
        field->onChange.add(this, [this](const std::string&) { checkSend(); });
    _message->onChange.add(this, [this](const std::string&) { messageEdited(); });
    messageEdited();
    toState<StateReady>();
}

void ModalSupport::processInput() {
    _issue->open() ? _issue->setOpen(false) : MonoModalAnimated::processInput();
}

void ModalSupport::setDropDownOptions() {
    _localizationsCome.disconnect();
    _localizationsReady = true;
    std::vector<Text> topics;
    _reportUserIndex = 0;
    for (const TypeRowPtr& row : _validTypeRows) {
        if (row->id() == ReportUserTypeId) _reportUserIndex = static_cast<int32_t>(topics.size());
        topics.push_back(row->getStringLocalized("localization_id"));
    }
    _issue->setChoices(topics);
    if (!_validTypeRows.empty()) tapIssueDropdown(0);
}

void ModalSupport::setBlockOrReportUser(const Reported& whom) {
    _reported = whom;
    _issue->choose(_reportUserIndex);
    if (auto* player = TabulonAuthorityServer::Singleton().get<User>(whom.player))
        _subject->setText(player->name().string());
}

// Nobody once the player writes about something else.
Reported ModalSupport::reported() const {
    return _issueId == ReportUserTypeId ? _reported : Reported();
}

void ModalSupport::tapIssueDropdown(int index) {
    _issueId = _validTypeRows.at(static_cast<size_t>(index))->id();
    checkSend();
}

// Whoever only passes through the field is left in peace, and so is he whose finger has gone to the cross.
void ModalSupport::emailFieldEdited() {
    if (!Input::current().touches().empty()) return void(nextFrame([this] { emailFieldEdited(); }));
    if (closing() || _email->text().empty() || Helpers::isEmailValid(_email->trimmed())) return;
    ModalMessage::Make(_invalidEmailWarningText);
}

void ModalSupport::messageEdited() {
    int limit = _message->limit();
    auto written = static_cast<int>(Elements::count(_message->text()));
    _charactersRemaining->setText(std::to_string(limit - written) + "/" + std::to_string(limit));
}

// The topic that comes first only asks for one.
void ModalSupport::checkSend() {
    TypeRowPtr topic = TypeSelect::Select("support_categories", _issueId);
    _sendButton->setInteractable(topic && topic->getInt("sort_order") != 1 && !_subject->text().empty() &&
                                 Helpers::isEmailValid(_email->trimmed()));
}

void ModalSupport::tapFAQ() {
    constexpr int32_t helpAddress = 8;
    Helpers::OpenUrl(Helpers::settingString(helpAddress));
}

void ModalSupport::tapSend() {
    if (!closing() && state<StateReady>()) toState<StateSending>();
}

void ModalSupport::send() {
    auto length = [](const InputField& field) { return static_cast<int32_t>(Elements::count(field.trimmed())); };
    if (_issueId == -1) return refuse(_selectIssueWarningText);
    if (!Helpers::isEmailValid(_email->trimmed())) return refuse(_invalidEmailWarningText);
    if (length(*_subject) < _minSubjectLength || length(*_message) < _minMessageLength) {
        _noTextWarningText.apply({_minSubjectLength, _minMessageLength});
        return refuse(_noTextWarningText);
    }
    constexpr int32_t nobody = -1;
    Text message = _message->text();
    std::vector<Text> drafts{draft("subject"), draft("message")};
    auto answered = [self = Ref(this), whom = reported(), message, drafts,
                     thanks = _messageSentText](const ServerRequest& reply) {
        constexpr int enough = -7;
        // He may have left, and have come back to what he wrote.
        auto* form = findDialog<ModalSupport>();
        bool isBeforeHim = form && (form == self.get() || form->_message->text() == message.view());
        if (reply.wasSuccessful()) {
            for (const Text& sent : drafts) forgetDraft(sent);
            if (!whom.player.empty()) whom.tellServer(message);
            if (isBeforeHim) form->close();
        } else if (isBeforeHim) {
            form->toState<StateReady>();
        }
        reply.wasSuccessful() ? ModalMessage::Make(thanks) : explainRefusal(reply, {{enough, "support_enough_today"}});
    };
    ServerBase::SupportDeskTicketCreate(std::to_string(_issueId), _subject->text(), message, _email->trimmed(),
                                        Convert::integer32(Value(reported().player)).value_or(nobody), answered);
}

void ModalSupport::refuse(const StringLocalized& why) {
    ModalMessage::Make(why);
    toState<StateReady>();
}

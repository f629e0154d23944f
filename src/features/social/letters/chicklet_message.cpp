#include "features/social/letters/chicklet_message.hpp"

#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/format/durations.hpp"
#include "common/game/session.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_select.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/text/rich_text.hpp"
#include "engine/ui/button.hpp"
#include "features/clubs/hub/modal_club_view.hpp"
#include "features/clubs/joining/club_invitation.hpp"
#include "features/collections/payout/left_behind.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/social/letters/modal_message_compose.hpp"
#include "features/social/people/modal_block_or_report.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/core/countdown.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/screens/lobby_pause.hpp"
#include "net/commands/social/clubs.hpp"
#include "net/commands/social/messages.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/support/support_manager.hpp"

using Letter = ChickletMessage;

const ClassInfo Letter::info("ChickletMessage", &MonoChicklet::info, makes<Letter>(),
                             {field("_textTime", &Letter::_textTime),
                              field("_textFrom", &Letter::_textFrom),
                              field("_textReply", &Letter::_textReply),
                              field("_textExpire", &Letter::_textExpire),
                              field("_textLeaveOldClub", &Letter::_textLeaveOldClub),
                              field("_textBody", &Letter::_textBody),
                              field("_replyButton", &Letter::_replyButton),
                              field("_reportButton", &Letter::_reportButton),
                              field("_openedMark", &Letter::_openedMark),
                              field("_joinedMark", &Letter::_joinedMark),
                              field("_joinSpinner", &Letter::_joinSpinner),
                              field("_unreadPlate", &Letter::_unreadPlate),
                              field("_regular", &Letter::_regular),
                              field("_newMark", &Letter::_newMark),
                              field("_attachmentArea", &Letter::_attachmentArea),
                              field("_clubInviteArea", &Letter::_clubInviteArea),
                              field("_openButton", &Letter::_openButton),
                              field("_joinButton", &Letter::_joinButton),
                              field("_nameButton", &Letter::_nameButton),
                              field("_attachmentDisplay", &Letter::_attachmentDisplay)},
                             {method("tapDelete", &Letter::tapDelete),
                              method("tapOpenAttachment", &Letter::tapOpenAttachment),
                              method("tapJoinAlliance", &Letter::tapJoinAlliance), method("tapName", &Letter::tapName),
                              method("tapReport", &Letter::tapReport), method("tapReply", &Letter::tapReply),
                              method("doBlockAndReport", &Letter::doBlockAndReport)});

namespace {
constexpr const char* game = "Marigale";

bool fromPlayer(const TabulonRow& letter) {
    return letter.getLong("sender") > 0;
}
}  // namespace

// Its words

Text Letter::RenderMessageBody(const TabulonRow& letter) {
    Text body = letter.getString("body");
    std::optional<int32_t> id = letter.getBool("p2p") ? std::nullopt : Convert::integer32(Value(body));
    if (TypeRowPtr text = id ? TypeSelect::Select("message_templates", *id) : nullptr)
        body = StringLocalized(text->getString("body")).value();
    std::string words = body.string();
    if (Value vars = Json::read(letter.getString("vars").view()); const Map* each = vars.ifMap())
        for (auto& [key, value] : *each)
            words = Strings::replace(words, "%" + std::string(key) + "%", Convert::text(value).view());
    return words;
}

bool Letter::HasPendingAttachment(const TabulonRow& letter) {
    return !letter.getBool("att_opened") && TabulonML::HasTabulonMLContent(letter.getString("attachment").view());
}

bool Letter::isClubInvite() const {
    constexpr int32_t clubInvitation = 12;
    Value metadata = Json::read(_message->getString("metadata").view());
    return (metadata["type"].text() == "allianceInvite" || !fromPlayer(*_message)) &&
           Convert::integer32(_message->getObject("body")) == clubInvitation;
}

void Letter::init(const TabulonRowPtr& letter) {
    _message = letter;
    _messageId = letter->getInt("id");
    _sender = TabulonAuthorityServer::Singleton().get<User>(letter->getString("sender"));
    _textFrom.apply({fromPlayer(*letter) ? Markup::literal(letter->getString("sender_name").view()) : game});
    _nameButton->setInteractable(fromPlayer(*letter));
    _regular->setActive(_sender && _sender->getInt("regular") == 1);
    _textBody->setTypedText(RenderMessageBody(*letter));
    markNew(letter->getLong("read_time") == 0);
    _timer.dispose();
    _timer = eachSecond(this, [this] { updateTimer(); });

    isClubInvite() ? showInvitation() : showAttachment();
    _reportButton->setActive(letter->getInt("p2p") == 1);
    _replyButton->setActive(fromPlayer(*letter));
    Text answered = letter->getString("reply");
    bool answers = letter->nativeData().has("reply");
    for (const Ref<Label>& label : _textReply.textDisplays()) label->object().setActive(answers);
    if (answers) _textReply.apply({Markup::literal(answered.view())});
    _following = letter->onUpdate.add(this, [this](TabulonRow*) { handleAttachmentStatusUpdated(); });
    _goingWithIt = letter->rowSet().onDelete.add(this, [this](TabulonRow* gone) {
        if (gone == _message.get()) object().destroy();
    });
    restWhileAsked(*_openButton, "MessagesOpenAttachment", {{"messageId", _messageId}});
    restWhileAsked(*_reportButton->get<Selectable>(), "FriendsListBlock2", {{"userId", letter->getString("sender")}});
    determineOpenButtonState();
}

void Letter::markNew(bool isNew) {
    _newMark->setActive(isNew);
    _unreadPlate->setActive(isNew);
}

void Letter::updateTimer() {
    _textTime.apply({Helpers::TimeToHuman(std::max<double>(0, ServerTime::Now() - _message->getDouble("send_time")))});
    int64_t until = _message->getLong("until");
    if (until == 0) until = _message->getLong("send_time") + Helpers::settingInt(Constants::Settings::LetterLifetime);
    _textExpire.apply({timeUntil(until)});
    if (ServerTime::Now() <= until) return;
    _timer.dispose();
    ServerBase::MessagesSync({}, -1, false);  // the server throws it away
}

// What lies in it

void Letter::showAttachment() {
    Text attachment = _message->getString("attachment");
    bool holds = TabulonML::HasTabulonMLContent(attachment.view());
    _clubInviteArea->setActive(false);
    _attachmentArea->setActive(holds);
    _attachmentDisplay->show(TabulonML::Make(holds ? Value(attachment) : Value(List())));
}

void Letter::determineOpenButtonState() {
    _hasPendingAttachment = HasPendingAttachment(*_message);
    _openedMark->setActive(!_hasPendingAttachment);
    _openButton->object().setActive(_hasPendingAttachment);
}

void Letter::tapOpenAttachment() {
    if (!_hasPendingAttachment || !_openButton->interactable()) return;
    // The lobby's own pop-ups wait until the gift has been shown.
    auto answered = [box = Ref(object().getAbove<MonoModal>()), letter = _message,
                     pause = std::make_shared<LobbyPause>()](const ServerRequest& reply) {
        ModalItemsReceived* received = reply.wasSuccessful() ? ModalItemsReceived::Make(reply) : nullptr;
        if (received && !received->closing()) received->onClose.add([pause] {});
        // What he has meanwhile collected with all the others has come, and what a letter held outlasts it.
        bool isThere = (*Game::Me())["messages"]->getKey(letter->rowKey()) != nullptr;
        if (!reply.wasSuccessful() && isThere && HasPendingAttachment(*letter)) explainRefusal(reply);
        if (!reply.wasSuccessful() && !isThere && box) LeftBehind::handOver(*box, [pause] {});
    };
    ServerBase::MessagesOpenAttachment(_messageId, {}, answered, {{"item_conversions_auto", "1"}});
}

void Letter::tapDelete() {
    if (_hasPendingAttachment) return ModalMessage::Make(StringLocalized("open_attachment"));
    ModalConfirm1::MakeParting(StringLocalized("letter_throw_away"), whileAlive(this, [this] { doDelete(); }));
}

// It goes at once, and is there again when it could not be thrown away.
void Letter::doDelete() {
    object().setActive(false);
    ServerBase::MessagesDelete(_messageId, [row = Ref(this)](const ServerRequest& reply) {
        if (!reply.wasSuccessful()) explainRefusal(reply);
        if (row) reply.wasSuccessful() ? row->object().destroy() : row->object().setActive(true);
    });
}

// An invitation to a club

void Letter::showInvitation() {
    Value club = Json::read(_message->getString("metadata").view())["alliance"];
    Alliance* mine = Game::Me()->alliance();
    bool joined = mine && Convert::text(club) == mine->id();
    _attachmentArea->setActive(false);
    _clubInviteArea->setActive(true);
    _joinSpinner->setActive(false);
    _joinedMark->setActive(joined);
    _joinButton->object().setActive(!joined);
}

void Letter::tapJoinAlliance() {
    Alliance* mine = Game::Me()->alliance();
    if (!mine) return doJoinAlliance();
    _textLeaveOldClub.apply({Markup::literal(mine->name().view())});
    warnOfLeaving(_textLeaveOldClub);
    ModalConfirm1::MakeParting(_textLeaveOldClub, whileAlive(this, [this] { doJoinAlliance(); }));
}

void Letter::doJoinAlliance() {
    if (_joinSpinner->active()) return;
    _joinButton->object().setActive(false);
    _joinSpinner->setActive(true);
    ServerBase::AlliancesInviteAccept(_messageId, [row = Ref(this)](const ServerRequest& reply) {
        if (row) row->afterAllianceInviteAccept(reply.wasSuccessful());
        reply.wasSuccessful() ? Helpers::OpenClub() : explainLostInvitation(reply);
    });
}

void Letter::afterAllianceInviteAccept(bool joined) {
    _joinSpinner->setActive(false);
    _joinedMark->setActive(joined);
    _joinButton->object().setActive(!joined);
}

// Who wrote it

void Letter::tapName() {
    if (!fromPlayer(*_message) || !_sender) return;
    ModalProfileV2::MakeOther(*_sender);
}

void Letter::tapReply() {
    ModalMessageCompose::Make(_message->getString("sender"), {}, _messageId);
}

void Letter::tapReport() {
    ModalBlockOrReport::Make(ModalBlockOrReport::Report::Message, whileAlive(this, [this] { doBlock(); }),
                             whileAlive(this, [this] { doReport(); }));
}

void Letter::doReport() {
    Helpers::openReportFlow({_message->getString("sender"), _messageId});
}

void Letter::doBlock() {
    block({});
}

void Letter::doBlockAndReport(const Text& reason) {
    block([id = _messageId, reason] { ServerBase::MessageReport(id, game, reason); });
}

void Letter::block(const Action& andThen) {
    blockPlayer(_message->getString("sender"), _message->getString("sender_name"), [self = Ref(this), andThen] {
        if (andThen) andThen();
        if (self && !self->_hasPendingAttachment) self->doDelete();
    });
}

#include "features/social/people/modal_block_or_report.hpp"

#include "common/game/session.hpp"
#include "data/user/user.hpp"
#include "engine/text/rich_text.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/dialogs/refusal.hpp"
#include "net/commands/social/friends.hpp"

void blockPlayer(const Text& userId, const Text& name, Action blocked) {
    auto answered = [blocked](const ServerRequest& reply) {
        if (!reply.wasSuccessful()) return explainRefusal(reply);
        if (auto* chat = SharedChatClient::Singleton()) chat->updateChat();
        ModalMessage::Make(StringLocalized("block_done"), [blocked](ModalMessage& done) {
            if (blocked) done.onClose.add(blocked);
        });
    };
    TabulonRowPtr relation = (*Game::Me())["friends"]->get(userId);  // one of them may only have asked the other
    bool friends = relation && relation->getString("state") == "Friend";
    const char* question = friends ? "block_friend_confirm" : "block_confirm";
    ModalConfirm1::MakeParting(StringLocalized(question, {Markup::literal(name.view())}),
                               [userId, answered] { ServerBase::FriendsListBlock(userId, answered); });
}

class ModalBlockOrReport::ParentState : public StateOf<ModalBlockOrReport> {};
class ModalBlockOrReport::StateDefault : public ParentState {};
class ModalBlockOrReport::StateReport : public ParentState {};

const ClassInfo ModalBlockOrReport::info(
    "ModalBlockOrReport", &MonoModalAnimated::info, makes<ModalBlockOrReport>(),
    {field("_textReportUser", &ModalBlockOrReport::_textReportUser),
     field("_textReportMessage", &ModalBlockOrReport::_textReportMessage),
     field("_textDescriptionUser", &ModalBlockOrReport::_textDescriptionUser),
     field("_textDescriptionMessage", &ModalBlockOrReport::_textDescriptionMessage)},
    {method("tapBlock", &ModalBlockOrReport::tapBlock), method("tapReport", &ModalBlockOrReport::tapReport)});

void ModalBlockOrReport::Make(Report reportType, Action blockCallback, Action reportCallback,
                              Step<ModalBlockOrReport> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalBlockOrReport>(
        [=](ModalBlockOrReport& modal) {
            modal.initialize(reportType, blockCallback, reportCallback);
            if (initialization) initialization(modal);
        },
        prefabKey);
}

ModalBlockOrReport& ModalBlockOrReport::initialize(Report reportType, Action blockCallback, Action reportCallback) {
    _reportType = reportType;
    _block = std::move(blockCallback);
    _report = std::move(reportCallback);
    return *this;
}

void ModalBlockOrReport::make() {
    MonoModalAnimated::make();
    bool aboutUser = _reportType == Report::User;
    (aboutUser ? _textReportUser : _textReportMessage).apply({});
    (aboutUser ? _textDescriptionUser : _textDescriptionMessage).apply({});
    toState<StateDefault>();
}

void ModalBlockOrReport::choose(const Action& action) {
    if (closing()) return;
    Action chosen = action;
    close();
    if (chosen) chosen();
}

#pragma once

#include "common/localization/text_localized.hpp"
#include "data/live/row.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Button;
class MLDisplay;
class ServerRequest;
class User;

// One letter in the player's letterbox, with what he can do about it: open its gift, join the club that it invites him
// to, answer, throw it away, or see to it that its sender writes no more.
class ChickletMessage : public MonoChicklet {
    REGISTERED_CLASS
public:
    // The words of a letter, whoever wrote them. They are to be shown as they stand.
    static Text RenderMessageBody(const TabulonRow& letter);
    static bool HasPendingAttachment(const TabulonRow& letter);

    void init(const TabulonRowPtr& letter);
    void markNew(bool isNew);

    void tapDelete();
    void tapOpenAttachment();
    void tapJoinAlliance();
    void tapName();
    void tapReport();
    void tapReply();
    void doBlockAndReport(const Text& reason);

private:
    void updateTimer();
    void showInvitation();
    void showAttachment();
    void handleAttachmentStatusUpdated() { determineOpenButtonState(); }
    void determineOpenButtonState();
    void doDelete();
    void doJoinAlliance();
    void afterAllianceInviteAccept(bool joined);
    void doReport();
    void doBlock();
    void block(const Action& andThen);
    bool isClubInvite() const;

    // Authored.
    TextLocalized _textTime, _textFrom, _textReply, _textExpire;
    TextLocalized _textLeaveOldClub;
    Ref<Label> _textBody;
    Ref<Object> _replyButton, _reportButton, _openedMark, _joinedMark, _joinSpinner, _newMark, _unreadPlate;
    Ref<Object> _attachmentArea, _clubInviteArea, _regular;
    Ref<Button> _openButton, _joinButton, _nameButton;
    Ref<MLDisplay> _attachmentDisplay;

    TabulonRowPtr _message;
    Ref<User> _sender;
    int32_t _messageId = 0;
    bool _hasPendingAttachment = false;
    TickingTimer _timer;
    ScopedConnection _following, _goingWithIt;
};

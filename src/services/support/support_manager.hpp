#pragma once

#include "base/value/value.hpp"
#include "engine/scene/component.hpp"
#include "framework/core/ticking_timer.hpp"

class Label;

// The help desk that phones and tablets have: it tells the desk who asks, opens its conversation or its common
// questions, and keeps count of the answers that nobody has read. There is one, which the start makes and which
// outlives screens. Elsewhere, and where no desk is to be had, players write by a form: `openSupport` knows which.
class SupportManager : public Component {
    REGISTERED_CLASS
public:
    static Found<SupportManager> Instance();

    static bool isUsedHere();
    // For buttons, wherever they stand.
    static void openSupport();
    static void openQuestions();

    void showHelp(const Text& reportedPlayer = {});
    void showFAQ();
    void login();
    void logOut();
    void deletePlayer();  // his account has gone, and what he has written to the desk goes as well

    // While a conversation is open, the desk is asked for the count each minute.
    int32_t UnreadMessageCount() const { return _unreadMessageCount; }
    Event<int32_t> onConversationUnreadCountChange;
    static void introducePlayer();  // the desk counts only for somebody whom it knows
    // A badge with that count, as long as its owner lives: "!" for one, and hidden when there is none.
    static void showUnread(const Component& owner, Object& badge, Label& count);
    void setupCountListener() { _isListenerEnabled = true; }
    void removeCountListener();
    void requestReadCount();

    Event<> onSupportDeskSessionStarted, onSupportDeskSessionEnded;
    Event<bool> onSupportDeskChatToggle;  // whether the desk's window is visible

    void HandleSupportDeskEvent(std::string_view name, const Map& data);
    void AuthenticationFailedForUser(const Text& reason);

private:
    void onCreated() override;
    void onDestroyed() override { _timer.dispose(); }
    void init();
    bool mayIntroduce() const;
    void forgetPlayer();
    void setUnread(int32_t count);
    Map conversation();

    bool _SDK = false;       // the desk has been set up
    bool _loggedIn = false;  // it knows who the player is
    bool _isListenerEnabled = false;
    Map conversationMap;  // what the desk is told of him, as it was at his first visit
    TickingTimer _timer;
    int32_t _unreadMessageCount = 0;
};

// Who has misbehaved, and in which letter, if it was one.
struct Reported {
    Text player;
    int32_t letter = 0;

    void tellServer(const Text& reason) const;
};

namespace Helpers {
// The same for whoever reports somebody. The desk and the form know whom it is about, and so does the server.
void openReportFlow(const Reported& whom);
}  // namespace Helpers

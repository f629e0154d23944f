/*
 * Registers an alert whose number is the desk's unread count. It recounts when the desk's count
 * event fires, and counts 0 while there is no SupportManager.
 */
#include "services/alerts/alert_manager.hpp"
#include "services/support/support_manager.hpp"

namespace {
// Answers of the help desk that the player has not read.
class AlertSupport : public Alert {
public:
    AlertSupport() {
        if (SupportManager* desk = SupportManager::Instance()) recountOn(desk->onConversationUnreadCountChange);
        // The event tells only of later changes, so the first count is taken here.
        updateCount();
    }

private:
    int32_t tabulateCount() override {
        SupportManager* desk = SupportManager::Instance();
        return desk ? desk->UnreadMessageCount() : 0;
    }
};

const AlertKind supportKind{Constants::Alerts::AlertSupport,
                            [](const List&) -> AlertPtr { return std::make_shared<AlertSupport>(); }};
}  // namespace

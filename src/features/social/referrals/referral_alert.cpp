#include "common/game/session.hpp"
#include "data/user/user.hpp"
#include "features/social/referrals/referred_user.hpp"
#include "services/alerts/alert_manager.hpp"

namespace {
// Prizes for invited friends that nobody has collected yet.
class AlertReferrals : public Alert {
public:
    AlertReferrals() {
        TabulonRowSet* invited = Game::Me() ? Game::Me()->getRowSet("referred_users") : nullptr;
        if (invited) recountOn(invited->onUpdate);
        updateCount();
    }

private:
    int32_t tabulateCount() override { return ReferredUser::waitingPrizes(); }
};

const AlertKind referralKind{Constants::Alerts::AlertReferrals,
                             [](const List&) -> AlertPtr { return std::make_shared<AlertReferrals>(); }};
}  // namespace

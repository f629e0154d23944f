#pragma once

#include "features/liveops/core/live_operation.hpp"

// A series of gifts in the calendar, such as the Visiting Week. The server begins the player's series when the gifts
// are fetched; this asks for that a few times at most, and then knows his row. It shows nothing.
class LoginRewardsLiveOperation : public LiveOperation {
    REGISTERED_CLASS
public:
    void init(ScheduledItem& item, Registry& registry) override;
    void prepare() override;
    void changePlayer() override;

    TabulonRowPtr loginPRow() const;  // of "login_reward_groups_2"; none until the server has begun it
    const TypeRowPtr& loginRewardGroup() const { return _loginRewardGroup; }

private:
    void createAlert() override;

    TypeRowPtr _loginRewardGroup;
    int32_t prep = 0;  // syncs asked for
    bool _syncing = false;
};

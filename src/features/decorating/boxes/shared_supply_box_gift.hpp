#pragma once

#include "data/live/row.hpp"
#include "framework/states/mono_state_machine.hpp"

class Label;
class LoginRewardsLiveOperation;
class ServerRequest;

// The free box of a season of decorating, as a button: it counts down to the next one, shakes when that is due, and
// opens it. It cannot be seen until it has been given its series of gifts.
class SharedSupplyBoxGift : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class ParentState;
    class StateLoading;
    class StateCountdown;
    class StateAvailable;

    static SharedSupplyBoxGift* Make(LoginRewardsLiveOperation& login);
    SharedSupplyBoxGift* make(LoginRewardsLiveOperation& login) { return init(login), this; }
    void init(LoginRewardsLiveOperation& login);
    void setup(const TabulonRowPtr& row);
    void tapClaim();

private:
    void detectState();
    int32_t secondsLeft() const;
    static void open(const ServerRequest& reply, Object* box);

    // Authored.
    Ref<Object> _body, _boxImage;
    Ref<Label> _time;

    TabulonRowPtr _loginRow;
};

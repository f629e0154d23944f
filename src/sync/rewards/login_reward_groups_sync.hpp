#pragma once

#include <set>

#include "data/live/row.hpp"
#include "engine/scene/component.hpp"
#include "framework/states/state_machine.hpp"

class ServerRequest;

// On a lobby: follows the player's running LoginRewardGroups, tells when one's time has come, and claims those that
// need no dialog. It also has the step of the lobby's queue that deals with what is due on arrival.
class LoginRewardGroupsSync : public Component {
    REGISTERED_CLASS
public:
    class LoginRewardGroup : public StateMachine {
    public:
        LoginRewardGroup(LoginRewardGroupsSync& sync, TabulonRowPtr row, TypeRowPtr type);
        const TabulonRowPtr pRow;
        const TypeRowPtr tRow;

        int32_t id() const;
        int32_t endTime() const { return pRow->getInt("next_claim_time"); }
        int32_t timeLeft() const;
        void onTick();

        class StatePending;
        class StateReady;

    private:
        LoginRewardGroupsSync& _loginRewardGroupsSync;
    };
    using Groups = std::vector<std::shared_ptr<LoginRewardGroup>>;

    static void Sync(Action callback);  // whatever the server answers

    Event<TabulonRow*> onLoginRewardGroupReady;  // not for one that was due from the start
    const Groups& activeGroups() const { return _loginRewardGroups; }

    void mainQueue(Action callback);  // looks at each group once in this component's life
    bool mainQueueSyncComplete() const { return _mainQueueSyncComplete; }
    Event<> OnSyncComplete;

protected:
    virtual void createLoginModal(const Text& modalName);

private:
    void onCreated() override;
    void onDestroyed() override;
    void follow(TabulonRow* row);
    void followIfRunning(TabulonRow* row);
    bool openDialog(const LoginRewardGroup& group);
    void afterReward(const LoginRewardGroup& group, const ServerRequest& reply);
    Action stepAgain();
    void finish();

    Groups _loginRewardGroups;
    std::set<int32_t> _passedSteps;
    Action _callback;
    bool _mainQueueSyncComplete = false;
};

// Lets the "prefab" of a group name a class of dialogs in place of a template's key. Declare one beside the class, with
// the ways in which it opens; each calls `done` when the lobby may go on.
struct LoginRewardDialog {
    using BeforeClaim = void (*)(const TypeRowPtr& firstReward, Action done);
    using AfterClaim = void (*)(const TypeRowPtr& reward, const TabulonRowPtr& group, Action done);
    LoginRewardDialog(std::string_view className, BeforeClaim before, AfterClaim after);

    BeforeClaim beforeClaim;
    AfterClaim afterClaim;
};

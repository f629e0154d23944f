#pragma once

#include "data/live/row.hpp"
#include "framework/states/mono_state_machine.hpp"

class MonoTray2;

// Who of the club has completed the week's collection, the first finisher first.
class SharedClubCompletionArea : public MonoStateMachine {
    REGISTERED_CLASS
public:
    void init(int32_t scheduleId);
    void updateMembers();
    void tapShop(int32_t tabId);
    std::vector<TabulonRowPtr> claimers() const;

    class ParentState;
    class StateEmpty;
    class StateMembers;

private:
    void determineState();

    // Authored.
    Ref<MonoTray2> _gridClaimed2;

    int32_t _schedulerId = 0;
    ScopedConnection _following;
    List _shown;  // who, and how often
};

#pragma once

#include "framework/tabs/shared_tab.hpp"

class User;

// A tab of the looks in a profile: what the player wears in that slot, and how many looks he has of how many there are.
class SharedTabCustomizationSlot : public SharedTab {
    REGISTERED_CLASS
public:
    void init(User& who);

private:
    void count();

    // Authored.
    int32_t _slotId = 1;
    std::vector<Ref<Label>> _progress;
    Ref<Object> _tabImage;  // a SharedCustomization may stand below it

    Ref<User> _who;
    ScopedConnection _changes;
};

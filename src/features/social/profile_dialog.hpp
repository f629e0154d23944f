#pragma once

#include <cstdint>

class User;

// What links and avatars need of the dialog that shows a player's profile.
class IProfileDialog {
public:
    static constexpr const char* key = "moda_profile_v2";
    virtual ~IProfileDialog() = default;

    // Before it is shown: the player's own at a tab, or somebody's.
    virtual void startOn(int32_t tabId, int32_t customizationSlotId) = 0;
    virtual void exploreOther(User&) {}
    virtual User* shownUser() const { return nullptr; }
};

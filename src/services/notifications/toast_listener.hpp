#pragma once

#include <map>
#include <set>

#include "data/live/row.hpp"
#include "engine/scene/component.hpp"

class SharedMissionToast;

// On a screen with a MissionSync: has a toast shown for a mission that is done. While toasts are switched off, and
// while one is showing, only the most important one waits. In the lobby it waits for a quiet moment.
class ToastListener : public Component {
    REGISTERED_CLASS
public:
    void setToastAutoPlay(bool on);
    void handleMissionReadyForClaim(TabulonRow* mission);
    void createMissionToast();

private:
    void onStarted() override;

    bool _autoPlayToasts = false;  // authored
    TabulonRowPtr _missionPRow;
    std::map<int32_t, int32_t> _cachedMissionProgress;  // as the screen began
    std::set<int32_t> _calledMissionIds;
    bool _waitsForQuiet = false;
    Ref<SharedMissionToast> _toast;
};

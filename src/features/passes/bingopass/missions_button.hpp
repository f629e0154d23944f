#pragma once

#include "common/audio/clip_field.hpp"
#include "framework/states/mono_state_machine.hpp"

class Label;
class RedDot;
class SharedPopupText;

// The lobby's door to the Story Pass, with a badge for all missions and rewards that wait. It is locked until the
// player has come far enough, and while no season runs.
class MissionsButton : public MonoStateMachine {
    REGISTERED_CLASS
public:
    void tapMissions();
    void updateMissions();

private:
    class StateLocked : public MonoState {};
    class StateUnlocked : public MonoState {};

    void onStarted() override;
    void findSeason();

    // Authored.
    Ref<RedDot> _missionsRedDot;
    Ref<Label> _missionsReqLevel;
    Ref<SharedPopupText> _missionsLockedPopupText;
    SoundClipPtr _lockedFeatureButtonSfx, _unlockedFeatureButtonSfx;

    Text _missionModalKey;  // empty while no season runs
    std::vector<ScopedConnection> _seasons;
    bool _counts = false;  // the badge waits for the lobby's queue
};

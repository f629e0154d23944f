#pragma once

#include "features/passes/missions/mission_view.hpp"
#include "framework/states/mono_state_machine.hpp"

class Button;
class ServerRequest;
class SkeletonPlayer;

// A small panel with one mission of a group at a time, first what can be claimed, and a button for that. When none is
// left it counts down to the next day.
class SharedMissionsSingle : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static SharedMissionsSingle* Make(int32_t missionId);  // in the layer of dialogs
    void init(int32_t missionId);                          // of the group
    void updateMission();
    void tapClaim();
    const TypeRowPtr& currentMission() const { return _currentMission; }  // or none

private:
    class StateInProgress;
    class StateReady;
    class StateCooldown;

    TypeRowPtr getMission() const;
    void setRewardAnim(bool isAvailable);
    void afterClaim(const ServerRequest& reply);

    // Authored.
    Ref<MissionView> _view;
    Ref<Label> _timeText;
    Ref<Button> _claimButton;
    Ref<Object> _rewardImage;
    Ref<SkeletonPlayer> _rewardAnimation;  // may be none

    int32_t _missionId = 0;
    TypeRowPtr _currentMission;
};

// A strip with one mission, which claims it by itself when it is done, and then slides away. It hides unless the player
// has that mission open.
class SharedMission : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static SharedMission* Make(int32_t id);
    void make(int32_t id);
    void process(const Value& data);  // its id

private:
    class StateInProgress;
    class StateReady;

    // Authored.
    Ref<MissionView> _view;
    Ref<Image> _mascot;

    TypeRowPtr _mission;
};

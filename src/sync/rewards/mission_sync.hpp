#pragma once

#include "data/live/row.hpp"
#include "engine/scene/component.hpp"
#include "net/pipeline/server_request.hpp"

// Follows the missions that the server has given the player, counts those that can be claimed, and asks for new ones
// when their day or week has turned. The missions belong to the world; each screen that carries this takes over the
// watch.
class MissionSync : public Component {
    REGISTERED_CLASS
public:
    Event<> onClaimableCountChange;
    Event<TabulonRow*> onMissionBecomeClaimable, onMissionAdded;
    Event<> onInitialized;

    static bool initialized();  // the first sync has been answered
    static int32_t activeMissionCount();
    static int32_t claimableCount(int32_t groupId);  // -1: of all groups
    static int32_t claimableCount(const std::vector<int32_t>& groups);

    void missionClaim(int32_t missionType, ServerRequest::Callback callback, const Map& additionalParameters = {});
    void autoMissionUpdate();

    class Mission;

private:
    void onStarted() override;
    void takeOver();
    static Mission* mirror(TabulonRow& row);
    void missionAdded(TabulonRow* row);
    void handleClaimableUpdated(Mission& mission);
};

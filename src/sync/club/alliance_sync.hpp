#pragma once

#include "engine/scene/component.hpp"
#include "net/pipeline/server_request.hpp"

class TabulonObject;

// On screens that show the player's club. It asks the server to keep the club's ranks in order when it sees that they
// are not, and answers questions about the club from the last reply for as long as that is fresh.
class AllianceSync : public Component {
    REGISTERED_CLASS
public:
    // These four in their order. Each calls back once, whatever the server says.
    static void maintain(Action callback = {});
    static void autoKick(Action callback);
    static void autoDemote(Action callback);
    static void autoPromote(Action callback);
    static void timedAutoPromote(Action callback);

    void getSyncRequest(ServerRequest::Callback callback);  // the player must be in a club
    static TabulonObject& myAlliance();

private:
    void onStarted() override;

    std::shared_ptr<const ServerRequest> _req;
    int32_t lastRequestTime = 0, _lastAllianceId = 0;
};

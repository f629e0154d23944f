#pragma once

#include "engine/scene/component.hpp"

class MonoModal;

// On a lobby's template: opens the full-screen dialogs that the lobby consists of. They belong to the screen, so nobody
// counts them as open dialogs, and the back key does not close them.
class LobbyInvoker : public Component {
    REGISTERED_CLASS
public:
    Event<> onPrefabCreated;
    Object* target() const { return _welcome.get(); }

private:
    void onStarted() override;
    void onDestroyed() override;
    void createLobby();
    void openPart(const Text& prefabKey);

    Ref<Object> _welcome, _lobbyUI, _lobbyBackground;
};

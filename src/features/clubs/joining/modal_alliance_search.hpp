#pragma once

#include "framework/dialogs/mono_modal_animated.hpp"

class InputField;
class MonoTray2;
class ServerRequest;

// Finds a club for a player who has none: by its name, by its passcode, or among those that have a chair for him. From
// here he also founds one.
class ModalAllianceSearch : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalAllianceSearch> initialization = {}, const Text& prefabKey = "modal_alliance_search");

    static bool StopLooking();  // as he has a club now; false when he was not at it any more
    void make() override;
    void tapSearch();
    void tapCreate();
    void onResults(const ServerRequest& reply);
    void leaveOut(const Component& result);  // it does not take the player
    void processInput() override;
    void setClose(int32_t on);  // by tutorials: 0 holds it open against the back key

private:
    void search(const Text& query);

    // Authored.
    Ref<MonoTray2> _tray2;
    Ref<InputField> _input;
    Ref<Object> _loadingMessage, _emptyMessage;

    bool _canClose = true;
    int32_t _searches = 0;  // only the last one's answer counts
};

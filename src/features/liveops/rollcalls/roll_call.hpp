#pragma once

#include <unordered_map>

#include "common/game/per_player.hpp"
#include "features/liveops/rollcalls/roll_call_limits.hpp"

class Context;
class MonoModal;
class Object;
class ServerRequest;

// How a roll call opens its dialog, as its row says it.
namespace RollCallTypes {
inline constexpr std::string_view PrefabKey = "PrefabKey";  // any dialog, by its key; it is done when it closes
inline constexpr std::string_view Prefab = "Prefab";        // a RollCallModal, by its path
inline constexpr std::string_view Make = "Make";            // by a registered function: see RollCallDone
}  // namespace RollCallTypes

// One pop-up that the server's tables have planned: an offer, an announcement, a reminder. It decides whether it may
// show now, tells the server, and opens its dialog. A location makes new ones each time it fires.
class RollCall : public Tracked, public RollCallLimits, public std::enable_shared_from_this<RollCall> {
public:
    RollCall(TypeRowPtr row, int32_t locationId);

    static bool namesLocation(const TypeRow& row, int32_t locationId);

    // Shows since the game has started, by key.
    static inline const PerPlayer<std::unordered_map<Text, int32_t>> SessionsPops;

    // Exactly one follows: `next` when nothing is shown, or `done` when its dialog is over. `onStart` comes before all
    // else, `onCreate` when a dialog has been asked for by its key.
    void rollCallAttempt(Object* anchor, Action next, Action done, Action onStart = {}, Action onCreate = {});

    int32_t priority() const;
    Text rollCallType() const { return row()->getString("roll_call_type"); }
    const Map& callData() const { return _callData; }
    int32_t triggerLocation() const { return _triggerLocation; }
    virtual Text getKey() const { return row()->idText(); }
    virtual bool isAvailable() const;

    // For kinds whose availability changes, once they were asked to listen.
    Event<> onAvalabilityUpdated;
    virtual void activateListeners() {}
    virtual void dispose();  // takes its dialog away

protected:
    virtual bool checkForAsset() const;
    virtual void call();

    Map _callData;

private:
    void doCall(const ServerRequest& reply, const std::vector<Ref<MonoModal>>& before);
    void pass();
    void callMake(const Action& done, const Action& failed);

    TabulonRowPtr _pRow;
    int32_t _triggerLocation;
    Action _continueCallback, _callCallback, _callbackCreate;
    Ref<Object> _locationAnchor, _createdObject;
    Ref<Context> _screen;
};

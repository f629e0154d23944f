#pragma once

#include <optional>
#include <vector>

#include "data/types/type_row.hpp"
#include "engine/scene/component.hpp"

class Context;
class RollCall;

// A place in the game where roll calls may pop up. Firing it tries those that name it, the highest priority first, and
// then calls back, once. It keeps itself alive meanwhile:
//   RollCallLocation::Make(19, next, &object())->fire();
class RollCallLocationBase : public Tracked, public std::enable_shared_from_this<RollCallLocationBase> {
public:
    using RollCalls = std::vector<std::shared_ptr<RollCall>>;
    using Filter = std::optional<std::vector<Text>>;  // ids of roll calls, in decimal

    // PopOne shows the first that may. When none may, it watches the last one for as long as the screen is open, and
    // fires again, without calling back, when that changes. The others show one after the other, up to "max_pops".
    enum class LocationBehaviors { PopOne, PopAll, None };
    // In a roll call's data: keeps it out of browsers; and lists the stores whose players alone may see it.
    static constexpr std::string_view WebglCheck = "ignore_webgl", StoreCheck = "stores";

    // `onStart` comes before each attempt, `onFinish` when one has shown something, and already when a dialog is asked
    // for by its key; PopOne knows neither.
    RollCallLocationBase(int32_t locationId, Action onComplete, Object* anchor, Action onFinish, Action onStart);

    virtual void fire(const Filter& filter = {});

protected:
    virtual void fillRollCallQueue(const Filter& filter);
    virtual std::shared_ptr<RollCall> createRollCall(TypeRowPtr row, int32_t locationId);
    static bool passes(const Filter& filter, const TypeRow& rollCall);

    RollCalls _rollCalls;
    int32_t _locationId;

private:
    void run(const Filter& filter);
    void doNext();
    void watch(std::shared_ptr<RollCall> rollCall);
    void stopWatching();
    void handleRollCallFinish();
    void finish();
    void complete();

    Action _onComplete, _rollCallFinish, _rollCallStart;
    bool _completionDue = false;
    Ref<Object> _rollCallObject;
    Ref<Context> _screen;
    TypeRowPtr _typeRow;
    LocationBehaviors _behaviour = LocationBehaviors::None;
    int32_t _rollCallFiresMax = -1, _fires = 0;
    std::shared_ptr<RollCall> _cachedRollCall;
    Connection _watching, _keptForScreen;
};

// The same with the roll calls that live operations have brought there.
class RollCallLocation : public RollCallLocationBase {
public:
    using RollCallLocationBase::RollCallLocationBase;
    static std::shared_ptr<RollCallLocation> Make(int32_t locationId, Action onComplete = {}, Object* anchor = nullptr,
                                                  Action onFinish = {}, Action onStart = {});
    // With these in their place.
    static std::shared_ptr<RollCallLocation> Make(int32_t locationId, Action onComplete, Object* anchor,
                                                  RollCalls rollCalls);

protected:
    void fillRollCallQueue(const Filter& filter) override;

private:
    std::optional<RollCalls> _forcedCalls;
};

// Fires a location when its object starts.
class RollCallComponent : public Component {
    REGISTERED_CLASS
protected:
    void onStarted() override;

private:
    int32_t _locationId = 0;
};

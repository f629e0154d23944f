#pragma once

#include <optional>
#include <set>

#include "framework/root/start_up.hpp"

class SharedLoading;

// Runs the start, once: puts up the loading overlay, and works through thirteen layers of operations. Those of a layer
// run side by side, and the next layer begins when all have ended; the first screen does not wait for the last layer.
// What an operation does stands beside the feature that does it: see start_up.hpp.
class BootStrap : public StartUp::Progress {
public:
    class BootStrapLayer;
    using Operation = StartUp::Operation;
    using BootstrapOperationDelegate = Event<Operation>;

    static void start(Action ready);  // `ready` opens the first screen
    static BootStrap* Singleton();    // none before that

    const std::vector<Operation>& activeOperations() const { return _activeOperations; }
    size_t layerCount() const { return _layers.size() - _nextLayer; }  // still to begin

    static inline const PerWorld<Event<>> OnBegin;
    static inline const PerWorld<Event<>> OnLayerComplete;  // before each layer, also the first
    static inline const PerWorld<Event<const std::vector<Operation>&>> OnOperationsChanged;  // the active ones
    static inline const PerWorld<BootstrapOperationDelegate> OnOperationStarted;

    explicit BootStrap(Action ready);  // for `start`
    ~BootStrap();

private:
    void prepare();
    void begin();
    void getStarted();
    void doNext();
    void afterLayerAsync();
    void addActiveOperation(Operation operation);
    void removeActiveOperation(Operation operation);

    Action _ready;
    Ref<SharedLoading> _loading;
    std::vector<std::unique_ptr<BootStrapLayer>> _layers;
    size_t _nextLayer = 0;
    size_t _threads = 0;  // layers that have not ended
    std::vector<Operation> _activeOperations;
};

class BootStrap::BootStrapLayer {
public:
    using Operation = StartUp::Operation;
    enum class Waits { ForAll, ForNone };

    BootStrapLayer(BootStrap& bootStrap, Waits waits) : _bootStrap(bootStrap), _syncronous(waits == Waits::ForNone) {}
    void addOperation(Operation operation) { _operations.push_back(operation); }

    // `callback` when the next layer may begin, `asyncronousCallback` when all has ended.
    void run(Action callback, Action asyncronousCallback);
    void endThread(std::optional<Operation> operation);  // none: the layer has begun them all

private:
    void doOperation(Operation operation);

    BootStrap& _bootStrap;
    const bool _syncronous;
    std::vector<Operation> _operations;
    std::set<Operation> _ended;
    size_t _threads = 0;
    Action _callback, _asyncronousCallback;
};

#pragma once

#include <memory>

#include "base/life/event.hpp"

// Says how far the work is that a loading screen waits for.
class AbstractLoadingController {
public:
    using AbstractLoadingControllerDelegate = Event<AbstractLoadingController&>;

    // From the end of this frame on it is watched, for as long as somebody holds it.
    template <class T, class... Arguments>
    static std::shared_ptr<T> make(Arguments&&... arguments) {
        auto made = std::make_shared<T>(std::forward<Arguments>(arguments)...);
        watch(made);
        return made;
    }
    virtual ~AbstractLoadingController() = default;

    virtual float progress() const = 0;  // 0 to 1
    virtual bool loadingComplete() const { return progress() >= 1; }
    virtual void OnLoadingScreenOpen() {}
    AbstractLoadingControllerDelegate OnLoadingComplete;

private:
    static void watch(std::weak_ptr<AbstractLoadingController> controller);
};

// Waits for so many seconds of game time, from when the screen has opened.
class TimedLoadingController : public AbstractLoadingController {
public:
    explicit TimedLoadingController(float waitTime) : _waitTime(waitTime) {}
    float progress() const override;
    void OnLoadingScreenOpen() override;

private:
    float _waitTime;
    double _startTime = -1;
};

// Waits for work of the platform.
class AsyncOperationLoadingController : public AbstractLoadingController {
public:
    static constexpr float AllowSceneCompleteValue = 0.9f;  // as far as one comes whose last step is held back
    struct Operation {
        float progress = 0;
        bool activationHeld = false;
    };
    using Operations = std::vector<std::shared_ptr<const Operation>>;

    explicit AsyncOperationLoadingController(Operations operations) : _awaitedOperations(std::move(operations)) {}
    float progress() const override;

private:
    Operations _awaitedOperations;
};

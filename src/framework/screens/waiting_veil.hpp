#pragma once

#include "engine/scene/component.hpp"

// Lies over the screen, dialogs included, while the game waits for the server and nothing else may happen. It takes
// all taps, the back key rests, and when it takes longer than half a second the player sees why.
class WaitingVeil : public Component {
    REGISTERED_CLASS
public:
    // Until the action is called, or the screen goes; or the object that alone is to be covered.
    static Action cover(Object* only = nullptr, const Text& look = "shared/gameWaits");
    // Until `then` is called, such as the callback of a reply:
    //   Server::ClubCallBingo(WaitingVeil::until(whileAlive(this, …), &object()));
    template <class Then>
    static auto until(Then then, Object* only = nullptr) {
        return [uncover = cover(only), then = std::move(then)](auto&&... with) mutable {
            uncover();
            then(std::forward<decltype(with)>(with)...);
        };
    }
    static bool isUp();
    // By a curtain that comes down in so many seconds. One that has just been lifted stays until then.
    static void goBehindCurtain(double seconds);

private:
    void onCreated() override;
    void onDestroyed() override;
    void lift();

    Action _resumeBackKey;
};

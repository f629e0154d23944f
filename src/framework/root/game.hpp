#pragma once

#include <memory>

#include "base/life/callback.hpp"
#include "base/life/world.hpp"
#include "base/value/text.hpp"

class Context;
class IContextData;
class Object;
class Sprite;
class User;

// What all of the game asks of its root: calls that are put off, the way from screen to screen, and who is playing.
// Everything here outlives screens. The component behind it, which builds the screens, is GameRoot.
//
// A call that is put off runs exactly once, whatever has ended meanwhile. One that only touches its own object is
// wrapped: Game::WaitOneFrame(whileAlive(this, [this] { … })).
namespace Game {
// With the next frame steps, before all others. What such a call puts off in turn waits for the frame after.
void WaitOneFrame(Action call);
// After the next frame's steps, and after this frame was drawn. These two lapse with the screen.
void WaitTillNextFrame(Action call);
void WaitTillEndOfFrame(Action call);
// In the first frame that lies so many seconds of game time ahead.
void DelayedCallback(Action call, double seconds);
// Runs what WaitOneFrame has put off until now. Frames do it by themselves; the practice server has none.
void runNextFrameCalls();

// A picture from the web; without one nobody is called.
void LoadImage(const Text& url, std::function<void(std::shared_ptr<const Sprite>)> callback);

// By the program, once: builds the scene from a template, whose children are what stands in it, and opens the first
// screen when the start-up has called back.
void start(const Text& sceneTemplate, std::function<void(Action ready)> bootStrap = {});

// Switches to another screen, which gets the data. `andThen` runs one step after it has opened. The last request
// counts.
void loadContext(const Text& name, Action andThen = {});
void loadContext(const Text& name, std::shared_ptr<IContextData> data, Action andThen = {});
// Takes the open screen away without opening another.
void clearContext();
::Context* Context();   // none while no screen is open
Text CurrentContext();  // the name of the screen that was opened last

struct ContextLoadInfo {
    Text fromContext;  // empty for the first screen, "Null" when none was open
    Text toContext;
    float loadTime = 0;  // real seconds
};
const ContextLoadInfo& LastContextChangeInfo();

inline const PerWorld<Event<>> OnBeforeSceneReload;  // a switch was asked for
inline const PerWorld<Event<>> OnAfterSceneReload;   // right after a switch's `andThen`; without one it stays silent
inline const PerWorld<Event<Object*, Object*>> OnContextChange;  // the old screen or none, the new one

// The player who is signed in, and the one whose data lives on this device; either may be none.
User* Me();
void setMe(Ref<User> player);
User* DeviceMe();
void setDeviceMe(Ref<User> player);
User* PreferredMe();  // the device's, else the one who is signed in

// The server has ended the session, or is under maintenance. Each stays so until the game starts anew.
bool sessionExpired();
void expireSession(Action goOn = {});
bool maintenanceMode();
void enterMaintenance();
inline const PerWorld<Event<Action>> onSessionExpired;  // with what shall follow, if anything
inline const PerWorld<Event<>> onMaintenanceMode;
}  // namespace Game

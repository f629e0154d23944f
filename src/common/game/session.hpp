#pragma once

#include "base/life/callback.hpp"
#include "base/life/found.hpp"
#include "base/life/world.hpp"
#include "base/value/text.hpp"

class Object;
class User;

// Who is playing, where, and whether the server still lets him. All of it outlives screens and needs none.
namespace Game {
// The player who is signed in, and the one whose data lives on this device; either may be none.
Found<User> Me();
void setMe(Ref<User> player);
int32_t playersSoFar();  // since the game started: it rises with each change of who plays
User* DeviceMe();
void setDeviceMe(Ref<User> player);
User* PreferredMe();  // the device's, else the one who is signed in

// The name of the screen that was opened last; the root says it.
Text CurrentContext();
void setCurrentContext(const Text& name);
inline const PerWorld<Event<Object*, Object*>> OnContextChange;  // the old screen or none, the new one

// The server has ended the session, or is under maintenance. The first stays so until the game starts anew.
bool sessionExpired();
void expireSession(Action goOn = {});
bool maintenanceMode();
void enterMaintenance();
void leaveMaintenance();                                // to find out whether it is over
inline const PerWorld<Event<Action>> onSessionExpired;  // with what shall follow, if anything
inline const PerWorld<Event<>> onMaintenanceMode, onMaintenanceLeft;
}  // namespace Game

#pragma once

#include <string_view>

#include "base/life/event.hpp"
#include "base/life/world.hpp"
#include "base/value/value.hpp"

// What the game was opened with: names and values from links, from notifications and from the page around it. They are
// kept until somebody has used them. Anybody can make a link, so whoever reads one takes nothing in it for granted.
namespace RunParameters {
inline const PerWorld<Event<const Map&>> OnRealTimeParams;  // all that are kept, when new ones have come
inline const PerWorld<Event<const Map&>> OnRecievedParams;  // of a notification that came during the game; not kept

// From now on the device's links and the page's parameters arrive, first those that have come before.
void Listen();
// By the start-up: tells the server what there is.
void Initialize(Action callback = {});

const Map& LaunchParams();
Text LaunchParam(std::string_view key);  // "" when there is none
void RemoveParam(std::string_view key);  // a browser's address loses it too, and a reload does not bring it again
void Keep(const Map& parameters);

// marigale://any?source=mail&viewProfile=3, or in pairs: marigale://viewProfile/3
Map parseDeepLink(std::string_view link);
void DeepLinkActivated(std::string_view link);
void NotifOpened(const Map& data);
void NotifRecieved(const Map& data);
void CheckForDeepLink();  // takes the notification that opened the game, unless it has done so
}  // namespace RunParameters

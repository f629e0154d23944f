#pragma once

#include "base/life/world.hpp"
#include "common/settings/constants_alerts.hpp"
#include "services/alerts/alert.hpp"

// Keeps the player's alerts by their keys, across screens: the standard ones ("Messages", "Spin", "Shop" …), and those
// that features ask for ("12_milestones"). A key always gives the same alert. When another player signs in all are
// dropped, and it is as if none had been made.
namespace AlertManager {
// Makes the standard ones, once; the lobby does it.
void InitAlerts();
bool Initialized();
inline const PerWorld<Event<>> onInitialized;  // its handlers are dropped after it
// Now when the standard alerts are there, else when they come and the owner still lives.
void whenInitialized(const Tracked* owner, Action call);

// What the key has, counted anew; else a new one of that kind. An unknown kind counts nothing.
AlertPtr GetOrCreateAlert(const Text& key, std::string_view className, const List& parameters = {});
AlertPtr GetOrCreateAlert(const Text& key, const std::vector<AlertPtr>& members);  // an AlertList
AlertPtr GetAlert(std::string_view key);                                           // or none
}  // namespace AlertManager

// Makes a class of alerts known by its name. Declare one beside the class, in the feature whose things it counts:
//   const AlertKind kind(Constants::Alerts::AlertMilestones, [](const List& parameters) -> AlertPtr { … });
// A parameter of the wrong kind is taken as absent.
class AlertKind {
public:
    using Maker = AlertPtr (*)(const List& parameters);
    AlertKind(std::string_view className, Maker maker);
};

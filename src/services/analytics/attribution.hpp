#pragma once

#include "base/life/event.hpp"
#include "base/value/value.hpp"

class TypeRow;

// Decides whether this build tells the attribution service how its players came to it.
namespace AttributionWrapper {
bool canInit();
// By the start-up: reads what the game was opened with, which calls back, and then starts the service.
void Init(Action completion);
}  // namespace AttributionWrapper

// The attribution service as the game uses it. It also tells the game's server the ids by which that service and the
// stores know this device.
namespace AttributionSdkWrapper {
void Init();
void SetEnabled(bool enabled);
bool IsStarted();
bool IsEnabled();  // started, and not switched off since

// By which this store's service knows a goal; empty for one that it does not hear of.
Text TokenOf(const TypeRow& goal);
// `details`: "parameters", a map of texts; "revenue" and "currency"; "transaction".
void TrackEvent(const Text& token, const Map& details = {});

// Asks for the ids that this build's store has; each goes to the server when it comes.
void LogAdvertisingId();
using IdCallback = std::function<void(const Text&)>;
// On an old Android `failure` comes first, and the question is asked all the same.
void fetchAppSetId(IdCallback success, IdCallback failure);
}  // namespace AttributionSdkWrapper

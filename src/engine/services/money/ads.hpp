#pragma once

#include "engine/services/outside.hpp"

// Advertisements by way of one mediator. A unit is a place that an advertisement is loaded for; its kind is
// "rewarded", "interstitial" or "appOpen". All events carry "kind" and "unit".
namespace AdService {
inline constexpr OutsideService service{"ads"};

// `options`: "user", "consent", "doNotSell", "testDevices", "verbose", "extra". The answer is the mediator's
// configuration, with the "country".
inline void start(const Map& options, Outside::Answer answer) {
    service.ask("start", options, std::move(answer));
}
inline void setOption(std::string_view name, Value value) {
    service.ask("setOption", {{"name", name}, {"value", std::move(value)}});
}
// It only pretends, and needs no units of a network.
inline bool isPractice() {
    return service.fact("practice").flag();
}
inline bool started() {
    return service.fact("started").flag();
}

inline bool ready(std::string_view unit) {
    Value ready = service.fact("ready");
    return ready.ifMap() ? ready[unit].flag() : ready.flag();
}
// Followed by onLoaded or onNotLoaded.
inline void load(std::string_view kind, std::string_view unit) {
    service.ask("load", {{"kind", kind}, {"unit", unit}});
}
inline Event<const Value&>& onLoaded() {
    return service.event("loaded");
}
// "code".
inline Event<const Value&>& onNotLoaded() {
    return service.event("notLoaded");
}

// Followed by onShown and, when it is gone again, onHidden; or by onNotShown alone.
inline void show(std::string_view kind, std::string_view unit, std::string_view placement,
                 std::string_view data = "default") {
    service.ask("show", {{"kind", kind}, {"unit", unit}, {"placement", placement}, {"data", data}});
}
inline Event<const Value&>& onShown() {
    return service.event("shown");
}
// "code", "info".
inline Event<const Value&>& onNotShown() {
    return service.event("notShown");
}
inline Event<const Value&>& onClicked() {
    return service.event("clicked");
}
inline Event<const Value&>& onHidden() {
    return service.event("hidden");
}
// "label", "amount", "valid".
inline Event<const Value&>& onReward() {
    return service.event("reward");
}
// "revenue", "network", "placement", "networkPlacement".
inline Event<const Value&>& onRevenue() {
    return service.event("revenue");
}

inline void showDebugger() {
    service.ask("showDebugger");
}
}  // namespace AdService

#include "framework/links/deep_link_manager.hpp"

#include "base/life/world.hpp"
#include "base/time/clock.hpp"
#include "base/value/convert.hpp"
#include "common/settings/settings.hpp"
#include "engine/run/app_events.hpp"
#include "engine/scene/object.hpp"
#include "framework/links/run_parameters.hpp"

const ClassInfo DeepLinkManager::info("DeepLinkManager", &Component::info, makes<DeepLinkManager>());

namespace {
PerWorld<Ref<DeepLinkManager>> instance;
}

Found<DeepLinkManager> DeepLinkManager::Instance() {
    return instance->get();
}

void DeepLinkManager::onCreated() {
    if (Instance()) return object().destroy();
    *instance = this;
    object().survive();
}

void DeepLinkManager::onStarted() {
    RunParameters::OnRealTimeParams->add(this, [this](const Map& all) { invokeParams(all); });
    RunParameters::OnRecievedParams->add(this, [this](const Map& data) { onRecievedParameters(data); });
    // Who comes back by a link he has just used means it.
    AppEvents::current().onPause.add(this, [this](bool paused) {
        if (paused) _recentlyHandledNotifs.clear();
    });
    RunParameters::Listen();
}

void DeepLinkManager::invokeParams(const Map& parameters) {
    Map now;
    for (auto& [name, value] : parameters.copy()) {
        const Handled* before = recentlyHandled(name, value);
        if (!before)
            now.set(name, value);
        else if (before->used)
            RunParameters::RemoveParam(name);
    }

    _lastDeepLinkFrame = Clock::current().frameNumber();
    double time = Clock::current().realTime();
    for (auto& [name, value] : now) _recentlyHandledNotifs[getHandleKey(name, value)] = {time};
    onRunParameters(now);
}

Text DeepLinkManager::getHandleKey(const Text& name, const Value& value) {
    return name.string() + "_" + Convert::text(value).string();
}

void DeepLinkManager::used(const Text& name, const Value& value) {
    _recentlyHandledNotifs[getHandleKey(name, value)].used = true;
    RunParameters::RemoveParam(name);
}

const DeepLinkManager::Handled* DeepLinkManager::recentlyHandled(const Text& name, const Value& value) {
    auto found = _recentlyHandledNotifs.find(getHandleKey(name, value));
    if (found == _recentlyHandledNotifs.end()) return nullptr;
    float cooldown = Helpers::settingFloat("deeplink_cooldown", 1);
    if (Clock::current().realTime() - found->second.time <= cooldown) return &found->second;
    _recentlyHandledNotifs.erase(found);
    return nullptr;
}

void DeepLinkManager::onRunParameters(const Map&) {
    if (_runningParameters.isThreadClear()) return onRunParamsClear();
    auto waiting = std::make_shared<Connection>();
    *waiting = _runningParameters.onThreadClear.add(this, [this, waiting](Threader&) {
        waiting->disconnect();
        onRunParamsClear();
    });
}

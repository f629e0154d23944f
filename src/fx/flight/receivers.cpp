#include "fx/flight/receivers.hpp"

#include "base/life/callback.hpp"
#include "engine/motion/move.hpp"
#include "engine/scene/scene.hpp"
#include "framework/canvas/screen_position.hpp"
#include "fx/tween/overlays.hpp"

const ClassInfo AtoBReceiverAnimator::info(
    "AtoBReceiverAnimator", &Component::info, makes<AtoBReceiverAnimator>(),
    {field("_icon", &AtoBReceiverAnimator::_icon), field("_sparkle", &AtoBReceiverAnimator::_sparkle),
     field("_priority", &AtoBReceiverAnimator::_priority), field("_receivers", &AtoBReceiverAnimator::_receivers),
     field("_tweenTargetOverride", &AtoBReceiverAnimator::_tweenTargetOverride)},
    {method("animate", &AtoBReceiverAnimator::animate), method("pulseIcon", &AtoBReceiverAnimator::pulseIcon),
     method("sparkle", &AtoBReceiverAnimator::sparkle), method("bump", &AtoBReceiverAnimator::bump),
     method("setSparkleActiveState", &AtoBReceiverAnimator::setSparkleActiveState)});
const ClassInfo AtoBReceiverPop::info("AtoBReceiverPop", &AtoBReceiverAnimator::info, makes<AtoBReceiverPop>(),
                                      {field("_duration", &AtoBReceiverPop::_duration),
                                       field("_interval", &AtoBReceiverPop::_interval),
                                       field("_scaleMagnitude", &AtoBReceiverPop::_scaleMagnitude)},
                                      {method("pulseIcon", &AtoBReceiverPop::pulseIcon)});

namespace {
PerWorld<std::vector<Ref<AtoBReceiverAnimator>>> existing;
}  // namespace

std::vector<AtoBReceiverAnimator*> AtoBReceiverAnimator::atoBReceivers() {
    std::vector<AtoBReceiverAnimator*> all;
    for (auto& receiver : *existing)
        if (receiver) all.push_back(receiver.get());
    return all;
}

void AtoBReceiverAnimator::onCreated() {
    existing->push_back(this);
}
void AtoBReceiverAnimator::onDestroyed() {
    std::erase(*existing, Ref<AtoBReceiverAnimator>(this));
}

AtoBReceiverAnimator* AtoBReceiverAnimator::findReceiver(const Text& receiver,
                                                         const std::vector<AtoBReceiverAnimator*>& among) {
    std::vector<AtoBReceiverAnimator*> all = atoBReceivers();
    AtoBReceiverAnimator* best = nullptr;
    for (AtoBReceiverAnimator* one : among.empty() ? all : among)
        if (one->priority() > (best ? best->priority() : 0) && one->checkReceivers(receiver)) best = one;
    if (best) return best;

    if (Object* object = Scene::current().find(receiver)) best = object->get<AtoBReceiverAnimator>();
    if (!best)
        for (AtoBReceiverAnimator* one : all)
            if (one->checkReceivers("default")) best = one;
    return best;
}

bool AtoBReceiverAnimator::checkReceivers(const Text& receiver) const {
    for (const Text& name : ScreenPosition::namesIn(receiver))
        if (std::find(_receivers.begin(), _receivers.end(), name) != _receivers.end()) return true;
    return false;
}

Object* AtoBReceiverAnimator::receiverTransform() const {
    return _tweenTargetOverride ? _tweenTargetOverride.get() : _icon ? &_icon->object() : &object();
}

void AtoBReceiverAnimator::pulseIcon(double duration, double interval) {
    if (!_icon) return;
    TweenSequenceExtensions::DOPulseAndFlash(_icon.get(), duration, interval, 0.5f, 1.2f)
        .onComplete(whileAlive(this, [this] { sparkle(); }));
}

void AtoBReceiverAnimator::bump() {
    if (!_icon) return;
    _bump.kill();
    Object& icon = _icon->object();
    _bump = Sequence(this);
    _bump.append(tween::scaleTo(icon, 1.12f, 0.05)).append(tween::scaleTo(icon, 1, 0.18).ease(Ease::OutBack));
}

void AtoBReceiverAnimator::sparkle() {
    if (!_sparkle) return;
    Object& sparkle = _sparkle->object();
    Sequence(this)
        .append(tween::scaleTo(sparkle, 0, 0))
        .call([this] { setSparkleActiveState(true); })
        .append(tween::scaleTo(sparkle, 1, 0.25))
        .append(tween::scaleTo(sparkle, 0, 0.25))
        .call([this] { setSparkleActiveState(false); });
}

void AtoBReceiverAnimator::setSparkleActiveState(bool active) {
    if (_sparkle) _sparkle->object().setActive(active);
}

void AtoBReceiverPop::animate() {
    if (_icon) TweenSequenceExtensions::DOPulseAndFlash(_icon.get(), _duration, _interval, 0.5f, _scaleMagnitude);
}

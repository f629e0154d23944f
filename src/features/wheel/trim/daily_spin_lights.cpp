/*
 * Runs the lamps as three endless patterns, one per state of the machine. Each pattern keeps
 * itself going by delayed callbacks bound to its state, so a change of state silences whatever was
 * still planned, and the next pattern sets the lamps afresh. init hands over the ring and starts
 * the resting pattern; with an empty ring the patterns touch nothing.
 */
#include "features/wheel/trim/daily_spin_lights.hpp"

#include "common/game/deferred.hpp"
#include "common/templates/templates.hpp"
#include "engine/draw/image.hpp"

using Lights = DailySpinLightMachine;

const ClassInfo SharedDailySpinLight::info("SharedDailySpinLight", &MonoStateMachine::info,
                                           makes<SharedDailySpinLight>(),
                                           {field("_lamps", &SharedDailySpinLight::_lamps),
                                            field("_plain", &SharedDailySpinLight::_plain),
                                            field("_golden", &SharedDailySpinLight::_golden)});
const ClassInfo Lights::info("DailySpinLightMachine", &MonoStateMachine::info, makes<Lights>(),
                             {field("_spinDelay", &Lights::_spinDelay)});

class SharedDailySpinLight::StateOn : public MonoState {};
class SharedDailySpinLight::StateOff : public MonoState {};

namespace {
constexpr double flashSeconds = 0.75;
}

SharedDailySpinLight* SharedDailySpinLight::Make() {
    return Helpers::Create<SharedDailySpinLight>("shared/sharedDailySpinLight");
}

void SharedDailySpinLight::setState(bool on) {
    on ? void(toState<StateOn>()) : void(toState<StateOff>());
}

void SharedDailySpinLight::setGolden(bool golden) {
    const std::vector<SpritePtr>& pictures = golden ? _golden : _plain;
    // Lamps and pictures are paired by index, so both lists have to be in the same order. A lamp
    // without a picture keeps the one it has.
    for (size_t i = 0; i < std::min(_lamps.size(), pictures.size()); ++i) _lamps[i]->setSprite(pictures[i]);
}

void Lights::setGolden(bool golden) {
    for (const Ref<SharedDailySpinLight>& light : _lights)
        if (light) light->setGolden(golden);
}

void Lights::set(size_t light, bool on) {
    if (_lights[light]) _lights[light]->setState(on);
}

void Lights::allOff() {
    for (size_t i = 0; i < _lights.size(); ++i) set(i, false);
}

// Three dots follow each other evenly around the ring. The first ones come out of the last lamps.
class Lights::StateSpinning : public StateOf<Lights> {
    void enter() override {
        _m->allOff();
        size_t count = _m->_lights.size();
        // When each of the last three lamps goes on and off. With eleven lamps, 10, 9 and 8 light
        // up in turn, then go out as 8, 9, 10, and at 1.35 seconds the first dot starts at lamp 0.
        // The min keeps the index from falling below zero in a smaller ring.
        constexpr std::pair<double, double> leadIn[] = {{0.2, 1.35}, {0.4, 1.2}, {0.6, 0.95}};
        for (size_t i = 0; i < std::min(count, std::size(leadIn)); ++i) {
            at(leadIn[i].first, count - 1 - i, true);
            at(leadIn[i].second, count - 1 - i, false);
        }
        // Without lamps chase would wait zero seconds and plan itself again without end.
        if (count > 0) Game::DelayedCallback(whileHere([this] { chase(); }), leadIn[0].second);
    }
    void chase() {
        size_t count = _m->_lights.size();
        double step = static_cast<double>(_m->_spinDelay);
        for (size_t i = 0; i < count; ++i) {
            at(step * static_cast<double>(i), i, true);
            at(step * static_cast<double>(i + 1), i, false);
        }
        // A dot needs 11 * 0.14 = 1.54 seconds for the round, but the next sets out after a third
        // of that, about 0.51, so three are under way at once.
        Game::DelayedCallback(whileHere([this] { chase(); }), step * static_cast<double>(count) / _spinCount);
    }
    void at(double seconds, size_t light, bool on) {
        Game::DelayedCallback(whileHere([this, light, on] { _m->set(light, on); }), seconds);
    }
    int _spinCount = 3;
};

class Lights::StateFlashingAlternate : public StateOf<Lights> {
    void enter() override { flash(); }
    // With an odd number of lamps each of them changes every time.
    void flash() {
        // Eleven lamps flip the flag eleven times, so a pass that began with lamp 0 on is followed
        // by one that begins with it off.
        for (size_t i = 0; i < _m->_lights.size(); ++i, _setLights = !_setLights) _m->set(i, _setLights);
        Game::DelayedCallback(whileHere([this] { flash(); }), flashSeconds);
    }
    bool _setLights = true;
};

class Lights::StateFlashingAll : public StateOf<Lights> {
    void enter() override { flash(); }
    void flash() {
        for (size_t i = 0; i < _m->_lights.size(); ++i) _m->set(i, _setLights);
        _setLights = !_setLights;
        Game::DelayedCallback(whileHere([this] { flash(); }), flashSeconds);
    }
    // The first pass darkens the whole ring, so the win begins with a clear break from the chase.
    bool _setLights = false;
};

void Lights::init(std::vector<Ref<SharedDailySpinLight>> lights) {
    _lights = std::move(lights);
    rest();
}
void Lights::rest() {
    toState<StateFlashingAlternate>();
}
void Lights::chase() {
    toState<StateSpinning>();
}
void Lights::celebrate() {
    toState<StateFlashingAll>();
}

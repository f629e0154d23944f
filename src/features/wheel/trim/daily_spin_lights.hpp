#pragma once

#include <vector>

#include "engine/draw/sprite.hpp"
#include "framework/states/mono_state_machine.hpp"

class Image;

// One lamp on the wheel's rim.
class SharedDailySpinLight : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static SharedDailySpinLight* Make();
    void setState(bool on);
    void setGolden(bool golden);  // for the golden wheel

    class StateOn;
    class StateOff;

private:
    std::vector<Ref<Image>> _lamps;  // authored: burning, dark
    std::vector<SpritePtr> _plain, _golden;
};

// Lets a ring of lamps blink: by turns at rest, in three running dots while the wheel turns, all together for a win.
class DailySpinLightMachine : public MonoStateMachine {
    REGISTERED_CLASS
public:
    void init(std::vector<Ref<SharedDailySpinLight>> lights);
    void setGolden(bool golden);
    void allOff();
    void rest();
    void chase();
    void celebrate();

    class StateSpinning;
    class StateFlashingAlternate;
    class StateFlashingAll;

private:
    void set(size_t light, bool on);

    std::vector<Ref<SharedDailySpinLight>> _lights;
    float _spinDelay = 0.14f;  // authored: seconds from lamp to lamp; none lights up more than twice a second
};

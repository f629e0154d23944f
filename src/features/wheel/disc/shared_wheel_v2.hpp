#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/motion/curve.hpp"
#include "framework/states/mono_state_machine.hpp"

class CanvasGroup;
class ChickletWheelSlice;
class DailySpinButton;
class DailySpinLightMachine;
class DailySpinSparkles;
class Label;
class MonoTray2;
class ModalDailySpinV2;
class ServerRequest;
class TabulonRow;

// Otto's wheel: twelve prizes on a disc, lamps around it and the button in its middle. The server says which prize
// comes next; the wheel stops there, asks for it to be paid and lets it fly to its counter. What comes before and after
// a spin is up to the dialog that owns it.
class SharedWheelV2 : public MonoStateMachine {
    REGISTERED_CLASS
public:
    enum Type : int32_t { Free = 1, Premium = 2 };

    static SharedWheelV2* Make(ModalDailySpinV2& spinner);

    bool init(const ServerRequest& reply);  // to "DailySpinBegin"; false when it names no prize that can be won
    void awaitPrize();                      // says so where it takes its time, until the next `init`
    void setSpinnable(bool spinnable);

    void tapSpin();
    void spin();
    bool isSpinning() const;

    Event<> onBeforeSpin;
    Event<bool> onAfterSpin;  // its prize has been handed over; false: the server did not pay it

    Action onAdWatched;  // the player has earned a free spin with a film

    void animateIn(Action callback = {});
    void animateOut(Action callback = {});
    void done();
    void close();

    void animateJackPot();
    ChickletWheelSlice* prize() const { return _prize.get(); }
    const List& PrizeIds() const { return _prizeIDs; }
    Object& disc() const { return *_wheelSpinner; }

    class StateLoading;
    class StateDone;
    class StateIdle;
    class StateSpinning;
    class StateReward;

private:
    void make(ModalDailySpinV2& spinner);
    void addSlices();
    void addLights();
    void updatePrice();

    // Authored.
    Ref<MonoTray2> _wheelTray;
    Ref<Label> _priceTextLow, _priceTextHigh;
    Ref<Object> _wheel, _wheelSpinner;
    Ref<DailySpinButton> _button;
    Ref<DailySpinLightMachine> _lightMachine;
    std::vector<Ref<Object>> _freeObjs, _premiumObjs;
    std::vector<Ref<Object>> _withSpins, _withoutSpins;  // what the golden button says
    std::vector<Colour> _freeColours, _premiumColours;   // of the fields, in turn
    Ref<CanvasGroup> _rewardDim;
    Ref<DailySpinSparkles> _sparkles;
    SoundClipPtr _wheelInSfx, _wheelSpinSfx;
    Curve _slowing = Curve::straight();  // how the turn spends its time
    double _turnSeconds = 3;

    Ref<ModalDailySpinV2> _spinner;
    Ref<ChickletWheelSlice> _prize;
    Ref<TabulonRow> _spins;
    List _prizeIDs;
    int32_t _stopIndex = 0, _finalRewardId = 0, _wheelType = Free, _spinAmount = 0;
    float _rotationStep = 30;
    bool _hidden = true;
};

#pragma once

#include "framework/dialogs/mono_modal_animated.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Label;
class MLDisplay;
class MonoTray2;

// A prize of the wheel with its chance.
class ChickletDropRate : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(const TypeRowPtr& row, float dropRate);

private:
    Ref<MLDisplay> _mLDisplay;
    Colour _jackpot;  // of a jackpot's name
    Ref<Label> _rewardName, _dropRate;
};

// Lists what stands on the wheel, the last field first, and how likely each of it is.
class ModalDropRates : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static ModalDropRates* Make(const List& ids);  // rows of "daily_spins"

    // In percent, with one decimal place. 0 when nothing has a weight.
    static float Rate(float weight, float totalWeight);

private:
    void fill(const List& ids);

    Ref<MonoTray2> _tray2;  // authored
};

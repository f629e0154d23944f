#pragma once

#include "common/audio/clip_field.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Graphic;
class Label;
class MLDisplay;

// A prize as it stands on the wheel: a row of "daily_spins" with what it pays.
struct WheelReward {
    explicit WheelReward(const TypeRowPtr& row);

    TabulonMLPtr payout;
    bool jackpot;
    TypeRowPtr spinRewardType;
};

// One of the wheel's twelve fields. When it wins, what it shows comes forward and flies to its counter; a jackpot has
// only its name, and is handed over by a dialog.
class ChickletWheelSlice : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(const WheelReward& reward);
    void setColour(const Colour& colour);
    bool Jackpot() const { return _jackpot; }
    const TabulonMLPtr& zml() const { return _zml; }

    // `afterAtoB` runs when the prize has arrived, or as the jackpot's dialog opens.
    void animate(Action afterAtoB);
    void atoB(Action callback);
    void putBack();  // what came forward, when nothing was paid

    void animateJackpot();  // hides the jackpot's name, and shows it again
    void showPayoutJackPot(Action onClose);

    class StateNormal;
    class StateJackPot;

private:
    void onDestroyed() override;
    void landed(const Action& callback, int32_t currency);

    // Authored.
    Ref<MLDisplay> _mlTray;
    Ref<Object> _container;
    Ref<Label> _jackPotText;
    Ref<Graphic> _cloth;
    SoundClipPtr _wheelCurrencyTweenSfx, _wheelJackpotSfx, _wheelRewardSfx;

    Ref<Object> _token;  // in front of everything
    Action _afterAtoB;
    TabulonMLPtr _zml;
    bool _jackpot = false, _nameHidden = false;
};

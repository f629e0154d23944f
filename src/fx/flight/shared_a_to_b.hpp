#pragma once

#include "engine/draw/canvas_group.hpp"
#include "engine/sound/clip.hpp"
#include "framework/canvas/screen_position.hpp"
#include "framework/core/promise.hpp"
#include "framework/states/mono_state_machine.hpp"

class Image;
class PolishingTextTween;

// Shows a reward with its amount for a moment, then lets copies of it fly to their counter, and goes. Its completion
// comes once, even when the screen ends before the flight has begun.
class SharedAtoB : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static SharedAtoB* Make(const Value& art, int amount, Action callback, const ScreenPosition& receiver,
                            double duration);
    // With the currency's own picture, and as much as the player has of it.
    static SharedAtoB* MakeCurrency(int currencyId, const ScreenPosition& receiver, Action callback, double duration,
                                    std::shared_ptr<SoundClip> sound = {});

private:
    void setUp(const Value& art, int amount, Promise callback, const ScreenPosition& receiver, double duration,
               std::shared_ptr<SoundClip> sound);
    void fly();

    // Authored.
    Ref<Image> _image;
    Ref<PolishingTextTween> _amountText;
    Ref<CanvasGroup> _group;

    int _amount = 0;
    ScreenPosition _reciver;
    Value _sprite;
    Promise _callback;
    double _duration = 0;
    std::shared_ptr<SoundClip> _audioClip;
};

#pragma once

#include "engine/motion/sequence.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Image;
class Label;

// How many balls are still to come. Over the last eight it glows, rocks, and its number jumps with each of them.
class SharedBingoBallCounter : public MonoChicklet {
    REGISTERED_CLASS
public:
    static SharedBingoBallCounter* Instance();  // or none
    void addMoreBalls(int32_t amount) { show(_numLeft + amount); }

private:
    void onCreated() override;
    void onStarted() override;
    void show(int32_t number);
    void handleBallCalled(int32_t ballsLeft);
    void startPanelShake();
    void playAlarm();

    // Authored.
    Ref<Label> _numberLeft, _countType;
    Text _defaultMat, _onCallMat;
    Colour _onCallColor;
    Ref<Object> _numberParent, _panelBackground;
    Ref<Image> _redGlow;
    float _alarmScale = 2.7f, _shakeDegrees = 6;
    float _glowAtRest = 0;  // once the alarm has begun

    int32_t _numLeft = 0;
    Colour _restColour;
    bool _isPanelShaking = false;
    Sequence _alarm;
};

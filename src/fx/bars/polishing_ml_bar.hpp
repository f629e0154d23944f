#pragma once

#include "data/ml/tabulon_ml_string.hpp"
#include "engine/draw/image.hpp"
#include "engine/text/label.hpp"
#include "framework/states/mono_state_machine.hpp"

// A bar that follows a rule towards its goal. Its states say whether it is full, for child objects that show that.
class PolishingMLBar : public MonoStateMachine {
    REGISTERED_CLASS
public:
    enum class ZMLSource : uint8_t { String, Settings };
    class StateNotFull;
    class StateFull;

protected:
    void onCreated() override;
    void onDestroyed() override;

private:
    void onProgress();
    void writeText();

    // Authored.
    ZMLSource _zmlSource = ZMLSource::String;
    TabulonMLString _zmlString;
    int _settingTypeId = 0;
    Ref<Label> _text;
    bool _inPercent = false;
    Ref<Image> _foreground;

    TabulonMLPtr _zml;
};

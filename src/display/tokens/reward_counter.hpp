#pragma once

#include "data/ml/tabulon_ml_string.hpp"
#include "engine/scene/object.hpp"

class Label;

// A small number on something: how far a rule has come. Hidden while that is nothing.
class RewardCounter : public Component {
    REGISTERED_CLASS
public:
    void setTo(TabulonML* expression);
    void forceUpdate() { setTo(_progressML.get()); }

private:
    void onCreated() override { setTo(nullptr); }
    void onStarted() override;
    void onDestroyed() override;

    // Authored.
    Ref<Object> _counter;
    TabulonMLString _progressTabulonML;

    Ref<Label> _text;
    TabulonMLPtr _progressML;
};

#pragma once

#include "engine/text/label.hpp"

// Sweeps two colours over a text in turn, letter by letter, without end.
class CustomVertexColorizer : public Component {
    REGISTERED_CLASS
protected:
    void onCreated() override;
    void onFrame() override;

private:
    void paint(Label& label);

    // Authored.
    Colour _fromColor, _toColor;

    Ref<Label> _textComponent;
    int _cycleCount = 0;
    size_t _painted = 0;  // characters in this round
    double _waited = 0;
    ScopedConnection _glyphsMade;
};

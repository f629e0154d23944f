#pragma once

#include "engine/motion/curve.hpp"
#include "engine/text/label.hpp"

// Bends a line of text along a curve, each letter turned with the slope: titles on a ribbon.
class PolishingCurvedText : public Component {
    REGISTERED_CLASS
public:
    PolishingCurvedText();

protected:
    void onCreated() override;

private:
    void curveText(Label& label);

    // Authored.
    Ref<Label> _textComponent;  // the one on this object when none is named
    Curve VertexCurve;          // heights in units, from 0 at the left end of the text to 1 at the right
    float CurveScale = 1;

    ScopedConnection _glyphsMade;
};

#pragma once

#include "engine/draw/paint/draw_group.hpp"

// Fades, colours and switches off an object with everything below it, each part by itself.
class CanvasGroup : public DrawGroup {
    REGISTERED_CLASS
public:
    float alpha() const { return _colour.a; }
    void setAlpha(float alpha) { _colour.a = alpha; }
    const Colour& colour() const { return _colour; }
    void setColour(const Colour& colour) { _colour = colour; }
    const Colour& overlay() const { return _overlay; }
    void setOverlay(const Colour& overlay) { _overlay = overlay; }  // its alpha is the amount
    float grey() const { return _grey; }
    void setGrey(float grey) { _grey = grey; }

    // Whether buttons and the like answer; what does not answer still keeps taps from what lies behind.
    bool interactable() const { return _interactable; }
    void setInteractable(bool interactable) { _interactable = interactable; }
    // Whether taps meet anything here at all.
    bool takesTaps() const { return _takesTaps; }
    void setTakesTaps(bool takes) { _takesTaps = takes; }
    // Groups above have no say.
    bool alone() const { return _alone; }

    void apply(Inherited& inherited) const override;

private:
    Colour _colour;
    Colour _overlay{1, 1, 1, 0};
    float _grey = 0;
    bool _interactable = true;
    bool _takesTaps = true;
    bool _alone = false;
};

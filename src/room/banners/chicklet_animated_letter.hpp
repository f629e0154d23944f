#pragma once

#include "engine/motion/tween.hpp"
#include "framework/lists/mono_chicklet.hpp"

class CanvasGroup;
class Label;

// One letter of a word that moves letter by letter. It is as wide as its letter, and a light can pass over it.
class ChickletAnimatedLetter : public MonoChicklet {
    REGISTERED_CLASS
public:
    void initLetter(const Text& text);
    void updateMaxTextSize(float size);
    void setFontMaterial(const Text& material);

    void setGlintToParent(Object& glint);
    Object* glint() const { return _glint.get(); }
    void moveGlintTo(Vec2 worldPosition);  // the letter lights up and rises while it is near

    void setAlpha(float alpha);
    Tween fadeAlpha(float alpha, double duration);
    Tween fadeWhite(double duration);

private:
    void fitToLetter();

    Ref<Object> _glintParent, _glint;
    Ref<Label> _text;
    Ref<CanvasGroup> _canvasGroup;
};

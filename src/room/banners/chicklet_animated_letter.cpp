#include "room/banners/chicklet_animated_letter.hpp"

#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/text/label.hpp"

const ClassInfo ChickletAnimatedLetter::info("ChickletAnimatedLetter", &MonoChicklet::info,
                                             makes<ChickletAnimatedLetter>(),
                                             {field("_glintParent", &ChickletAnimatedLetter::_glintParent),
                                              field("_text", &ChickletAnimatedLetter::_text),
                                              field("_canvasGroup", &ChickletAnimatedLetter::_canvasGroup)});

void ChickletAnimatedLetter::initLetter(const Text& text) {
    _text->setText(text);
    fitToLetter();
}

void ChickletAnimatedLetter::updateMaxTextSize(float size) {
    _text->setSize(size);
    fitToLetter();
}

// Outlines need some room, and a blank has no width of its own.
void ChickletAnimatedLetter::fitToLetter() {
    object().setWidth(std::max(_text->preferredSize().x, _text->size() * 0.1f) + _text->size() * 0.09f);
}

void ChickletAnimatedLetter::setFontMaterial(const Text& material) {
    _text->setFontMaterial(material);
}

void ChickletAnimatedLetter::setGlintToParent(Object& glint) {
    _glint = &glint;
    glint.setParent(_glintParent.get());
    glint.setScale(0);
}

void ChickletAnimatedLetter::moveGlintTo(Vec2 worldPosition) {
    float away = std::abs(object().toLocal(worldPosition).x) / object().height();
    float near = std::max(0.f, 1 - away * away);
    _text->setOverlayAmount(near * 0.15f);
    _text->object().setAnchoredPosition({0, near * near * 28});
    if (!_glint) return;
    _glint->setScale(near * near);
    _glint->setRotation(near * 45 - 45);
}

void ChickletAnimatedLetter::setAlpha(float alpha) {
    _canvasGroup->setAlpha(alpha);
}

Tween ChickletAnimatedLetter::fadeAlpha(float alpha, double duration) {
    return tween::fadeTo(_canvasGroup.get(), alpha, duration);
}

Tween ChickletAnimatedLetter::fadeWhite(double duration) {
    return tween::overlayTo(_text.get(), Colour::white, 1, duration);
}

#include "fx/textshape/polishing_curved_text.hpp"

#include <cmath>

#include "engine/scene/object.hpp"

const ClassInfo PolishingCurvedText::info("PolishingCurvedText", &Component::info, makes<PolishingCurvedText>(),
                                          {field("_textComponent", &PolishingCurvedText::_textComponent),
                                           field("VertexCurve", &PolishingCurvedText::VertexCurve),
                                           field("CurveScale", &PolishingCurvedText::CurveScale)});

// Two bumps.
PolishingCurvedText::PolishingCurvedText()
    : VertexCurve({{0, 0, 0, 0}, {0.25, 2, 0, 0}, {0.5, 0, 0, 0}, {0.75, 2, 0, 0}, {1, 0, 0, 0}}) {}

void PolishingCurvedText::onCreated() {
    if (!_textComponent) _textComponent = object().get<Label>();
    if (_textComponent) _glyphsMade = _textComponent->onGlyphsMade.add(this, &PolishingCurvedText::curveText);
}

void PolishingCurvedText::curveText(Label& label) {
    constexpr float step = 0.0001f;
    Rect bounds = label.layout().bounds();
    if (bounds.width <= 0) return;
    auto height = [this](float across) {
        return static_cast<float>(VertexCurve.at(std::clamp(across, 0.f, 1.f))) * CurveScale;
    };
    auto& characters = label.layout().characters();
    for (size_t i = 0; i < characters.size(); ++i) {
        Glyph* glyph = label.glyph(i);
        if (!glyph) continue;
        Vec2 foot{(glyph->corners[0].x + glyph->corners[2].x) / 2, characters[i].baseline};
        float across = (foot.x - bounds.x) / bounds.width;
        float rise = height(across);
        float slope = std::atan2(height(across + step) - rise, step * bounds.width);
        Affine bend = Affine::move(foot + Vec2{0, rise}) * Affine::turn(slope) * Affine::move(-foot);
        for (Vec2& corner : glyph->corners) corner = bend.apply(corner);
    }
    label.showGlyphs();
}

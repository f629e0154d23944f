#include "fx/textshape/custom_vertex_colorizer.hpp"

#include "base/registry/convert_geometry.hpp"
#include "base/time/clock.hpp"
#include "engine/scene/object.hpp"

const ClassInfo CustomVertexColorizer::info("CustomVertexColorizer", &Component::info, makes<CustomVertexColorizer>(),
                                            {field("_fromColor", &CustomVertexColorizer::_fromColor),
                                             field("_toColor", &CustomVertexColorizer::_toColor)});

void CustomVertexColorizer::onCreated() {
    _textComponent = object().get<Label>();
    if (_textComponent) _glyphsMade = _textComponent->onGlyphsMade.add(this, &CustomVertexColorizer::paint);
}

void CustomVertexColorizer::onFrame() {
    constexpr double perCharacter = 0.05, whenEmpty = 0.25;
    if (!_textComponent) return Component::onFrame();
    size_t count = _textComponent->layout().characters().size();
    bool painted = false;
    for (_waited -= Clock::current().frameTime(); _waited <= 0; _waited += count > 0 ? perCharacter : whenEmpty) {
        if (count == 0) continue;
        painted = true;
        if (++_painted >= count) {
            _painted = 0;
            ++_cycleCount;
        }
    }
    if (painted) _textComponent->makeGlyphs();
}

// Up to the sweep's place in this round's colour, behind it in that of the last.
void CustomVertexColorizer::paint(Label& label) {
    const Colour* colours[] = {&_fromColor, &_toColor};
    size_t count = label.layout().characters().size();
    for (size_t i = 0; i < count; ++i) {
        int round = i < _painted ? _cycleCount : _cycleCount - 1;
        if (Glyph* glyph = round >= 0 ? label.glyph(i) : nullptr)
            std::fill_n(glyph->colours, 4, colours[round % 2]->packed());
    }
}

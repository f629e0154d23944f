#include "fx/textshape/vertex_word_animation_curve.hpp"

#include "base/registry/convert_geometry.hpp"
#include "base/text/characters.hpp"
#include "base/time/clock.hpp"
#include "engine/scene/object.hpp"

using Animation = VertexWordAnimationCurve;

const ClassInfo VertexWordAnimationCurve::info(
    "VertexWordAnimationCurve", &Component::info, makes<VertexWordAnimationCurve>(),
    {field("_curveData", &Animation::_curveData), field("_curveAmplitudeScale", &Animation::_curveAmplitudeScale),
     field("_delayBetweenLetters", &Animation::_delayBetweenLetters), field("_waitTime", &Animation::_waitTime),
     field("_speed", &Animation::_speed), field("_changeColorLetterThreshold", &Animation::_changeColorLetterThreshold),
     field("_reverseChangeColorLetterThreshold", &Animation::_reverseChangeColorLetterThreshold),
     field("_colorStart", &Animation::_colorStart)},
    {method("playAnimation", &Animation::reveal), method("playReverseAnimation", &Animation::hide),
     method("resetTextColor", &Animation::resetTextColor)});

VertexWordAnimationCurve::VertexWordAnimationCurve()
    : _curveData(Curve::smooth({{0, 0}, {0.12, 1}, {0.3, 0}, {1, 0}})) {}

void VertexWordAnimationCurve::onCreated() {
    _text = object().get<Label>();
    if (!_text) return;
    _colour = _text->colour();
    resetTextColor();
    _glyphsMade = _text->onGlyphsMade.add(this, &VertexWordAnimationCurve::shape);
}

void VertexWordAnimationCurve::resetTextColor() {
    if (_text) _text->setColour(_colorStart);
}

void VertexWordAnimationCurve::animate(Action afterAnimation, bool reverse) {
    _afterAnimation = Promise(std::move(afterAnimation));
    _routine.stop();
    if (!_text) return void(_afterAnimation = {});
    _hops = Curve(_curveData.keys(), Curve::Wrap::Repeat, _curveData.after());
    _reverse = reverse;
    _playing = true;
    _time = _waited = 0;
    _shownText = _text->text();
    _text->setColour(_colour);
    _text->makeGlyphs();
    _routine = eachFrame([this] { return step(); });
}

bool VertexWordAnimationCurve::step() {
    if (!_text) return end(), false;
    if ((_waited += Clock::current().frameTime()) < _waitTime) return true;
    _waited = 0;
    if (std::exchange(_shownText, _text->text()) != _text->text()) _time = 0;
    _time += pace() * static_cast<double>(std::max<size_t>(1, _text->layout().words().size()));
    if (_time >= _hops.lastTime()) return end(), false;
    _text->makeGlyphs();
    return true;
}

void VertexWordAnimationCurve::end() {
    _playing = false;
    if (_text && _reverse) resetTextColor();
    if (_text) _text->makeGlyphs();
    _afterAnimation();
}

// Of one word. Each word is that much further on than the one before it, and so much passes for each in a step.
double VertexWordAnimationCurve::pace() const {
    return Clock::current().frameTime() * _speed;
}

void VertexWordAnimationCurve::shape(Label& label) {
    if (!_playing) return;
    uint32_t hidden = _colorStart.packed();
    double threshold = _reverse ? _reverseChangeColorLetterThreshold : _changeColorLetterThreshold;
    auto& characters = label.layout().characters();
    double time = _time;
    for (const TextWord& word : label.layout().words()) {
        for (size_t i = word.first; i < characters.size(); ++i) {
            if (i >= word.end && !Characters::isPunctuation(characters[i].code)) break;
            Glyph* glyph = label.glyph(i);
            if (!glyph) continue;
            double now = time - static_cast<double>(i - word.first) / std::max(0.001f, _delayBetweenLetters);
            if ((now > threshold) == _reverse) std::fill_n(glyph->colours, 4, hidden);
            float rise = static_cast<float>(_hops.at(now)) * _curveAmplitudeScale;
            for (Vec2& corner : glyph->corners) corner.y += rise;
        }
        time += pace();
    }
    label.showGlyphs();
}

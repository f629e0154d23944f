/*
 * Holds a number, counts it towards new values and writes it as text. Values from callers, tables
 * and rules arrive in setValue, which changes _value at once or through a tween; update() then
 * formats it, writes it and sees to the canvas group. A rule that process() gets before the start
 * waits in _tabulonMLSource until onStarted passes it to follow(). _count numbers the calls of
 * setValue, so that an older tween can tell that it must no longer write.
 */
#include "fx/text/polishing_text_tween.hpp"

#include <cmath>

#include "base/log/log.hpp"
#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "common/base/conversions.hpp"
#include "common/format/numbers.hpp"
#include "common/localization/text_label.hpp"
#include "engine/motion/fade.hpp"
#include "engine/ui/input_field.hpp"

namespace {
using Mode = PolishingTextTween::AnimationMode;
const EnumNames<Mode> modeNames("PolishingTextTween.AnimationMode",
                                {{"Default", Mode::Default}, {"Never", Mode::Never}, {"Always", Mode::Always}});
constexpr double fadeTime = 0.25;
}  // namespace

const ClassInfo PolishingTextTween::info(
    "PolishingTextTween", &Component::info, makes<PolishingTextTween>(),
    {field("_text", &PolishingTextTween::_text), field("_tweenFirst", &PolishingTextTween::_tweenFirst),
     field("_ease", &PolishingTextTween::_ease), field("_decimalPlaces", &PolishingTextTween::_decimalPlaces),
     field("_thousandSeparator", &PolishingTextTween::_thousandSeparator),
     field("_numberToHuman", &PolishingTextTween::_numberToHuman), field("_prefix", &PolishingTextTween::_prefix),
     field("_suffix", &PolishingTextTween::_suffix),
     field("_tabulonMLSourceString", &PolishingTextTween::_tabulonMLSourceString),
     field("_zmlListenForChanges", &PolishingTextTween::_zmlListenForChanges),
     field("_hideCanvasGroupIfZero", &PolishingTextTween::_hideCanvasGroupIfZero),
     field("_updateOnEnable", &PolishingTextTween::_updateOnEnable)},
    {method("setText", &PolishingTextTween::setText), method("overrideText", &PolishingTextTween::overrideText),
     method("process", &PolishingTextTween::process)});

void PolishingTextTween::onStarted() {
    if (_hideCanvasGroupIfZero) {
        // Goes with the alpha of 0 below: showOrHideGroup acts only when the wanted state differs
        // from this flag, so the two must agree.
        _hiddenCanvasGroup = true;
        if (auto* group = object().getAbove<CanvasGroup>()) group->setAlpha(0);
        showOrHideGroup(_value + _offset);  // a value may have come before
    }
    _started = true;
    // A rule handed over as an object goes before the authored text, which is rendered only when
    // there is none.
    if (!_tabulonMLSource && !_tabulonMLSourceString.ml.empty()) _tabulonMLSource = _tabulonMLSourceString.render();
    if (_tabulonMLSource) follow(std::exchange(_tabulonMLSource, {}));
}

void PolishingTextTween::onEnabled() {
    // Also gives showOrHideGroup another chance to show a group that it left hidden while the
    // object was inactive.
    if (_updateOnEnable) update();
}

void PolishingTextTween::onDestroyed() {
    if (_zml) _zml->dispose();
}

Tween PolishingTextTween::setValue(double value, AnimationMode mode, Action callback, std::optional<double> duration) {
    if (ending()) {
        Log::warning("Set value called on a destroyed Polishing Text Tween!");
        return {};
    }
    // True for the first call whatever its mode, so a call with Never also uses up the first
    // value.
    bool first = !std::exchange(_firstSet, true);
    // Raised for values written at once as well; otherwise a tween still running would write over
    // them in the next frame.
    int count = ++_count;
    if (mode == AnimationMode::Never || (mode == AnimationMode::Default && first && !_tweenFirst)) {
        _value = value;
        update();
        // Without a tween the callback runs before setValue returns, so the caller must be
        // prepared for it by then.
        if (callback) callback();
        return _tween;
    }

    // Only the newest count writes; the older ones still run to their end and call back, as does one whose label has
    // gone meanwhile.
    auto show = [self = Ref(this), count](double now) {
        if (!self || self->_count != count) return;
        self->_value = now;
        self->update();
    };
    // Counting begins at the number now shown, not at the former target: stopped at 40 on the way
    // to 100, a new value of 10 counts down from 40.
    auto now = [self = Ref(this)] { return self ? self->_value : 0; };
    _tween = tween::start(tween::make(now, show, value, duration.value_or(_duration)));
    return _tween.ease(_ease).onComplete(std::move(callback));
}

void PolishingTextTween::setDuration(double seconds) {
    _duration = seconds;
    update();
}
void PolishingTextTween::setOffset(float offset) {
    _offset = offset;
    update();
}
void PolishingTextTween::setText(const Text& prefix, const Text& suffix) {
    _prefix = prefix;
    _suffix = suffix;
}
void PolishingTextTween::overrideText(const Text& text) {
    if (_text) TextLabelExtensions::SetTextProperties(*_text, text);
}
void PolishingTextTween::forceRawText(const Text& text) {
    if (_text) _text->setText(text);
}

void PolishingTextTween::setZml(TabulonMLPtr rule) {
    // The former rule is disposed of before the new one moves in, so an empty rule simply ends the
    // following.
    if (_zml) _zml->dispose();
    _zml = std::move(rule);
    if (!_zml) return;
    _zml->activateEvents();
    // The flag is read at each event, so zmlAutoUpdateOff can silence the rule while the
    // connection stays.
    _progress = _zml->onProgress.add(this, [this](TabulonML&) {
        if (_zmlListenForChanges) updateZmlValue();
    });
    // Shows the present progress straight away, without waiting for the first change.
    updateZmlValue();
}

void PolishingTextTween::follow(TabulonMLPtr rule) {
    // When not listening, the rule is only kept: its events are not activated and nothing is shown
    // until updateZmlValue is called.
    if (_zmlListenForChanges) return setZml(std::move(rule));
    if (_zml) _zml->dispose();
    _zml = std::move(rule);
}

void PolishingTextTween::updateZmlValue(Action callback) {
    // The callback comes without a rule too, and then at once, so a caller waiting for it is not
    // left hanging.
    if (_zml)
        setValue(static_cast<float>(_zml->progressHuman()), AnimationMode::Default, std::move(callback));
    else if (callback)
        callback();
}

void PolishingTextTween::zmlAutoUpdateOn() {
    // Catches up with progress that was passed over while the flag was off.
    _zmlListenForChanges = true;
    updateZmlValue();
}

void PolishingTextTween::process(const Value& value) {
    TabulonMLPtr rule;
    // A map with "_ml_source" supplies the tokens from that list, or none if it is not a list; a
    // map without it is itself the only token. A plain list is the tokens, and anything else is
    // taken as a number.
    if (const Map* map = value.ifMap()) {
        const Value* source = map->find("_ml_source");
        const List* tokens = source ? source->ifList() : nullptr;
        rule = TabulonML::Make(source ? (tokens ? *tokens : List()) : List{value});
    } else if (const List* tokens = value.ifList()) {
        rule = TabulonML::Make(*tokens);
    } else {
        setValue(value.none() ? 0 : Helpers::ConvertToSingle(value));
        return;
    }
    // Before the start a rule only waits, and a later one takes its place.
    if (_started)
        follow(std::move(rule));
    else
        _tabulonMLSource = std::move(rule);
}

void PolishingTextTween::update() {
    // The offset is added only for showing: a value of 5 with an offset of 2 reads 7, while
    // value() stays 5.
    double shown = _value + _offset;
    std::string text = _prefix.string() + format(shown) + _suffix.string();
    // The authored label comes first, then one on this object, and an input field only when there
    // is neither.
    if (Label* label = _text ? _text.get() : object().get<Label>())
        TextLabelExtensions::SetTextProperties(*label, text);
    else if (auto* input = object().get<InputField>())
        input->setText(text);
    if (_hideCanvasGroupIfZero) showOrHideGroup(shown);
}

std::string PolishingTextTween::format(double value) const {
    if (_numberToHuman) {
        // The sign is taken off here and put back below only from -0.5 down: -3.2 gives "-3", but
        // -0.2 gives "0" and not "-0".
        std::string digits = Format::fixed(std::abs(value), 0);
        return (value <= -0.5 ? "-" : "") + Helpers::NumberToHuman(digits, Helpers::NumberToHumanFormat::Condensed);
    }
    return _thousandSeparator ? Format::grouped(value, _decimalPlaces) : Format::fixed(value, _decimalPlaces);
}

void PolishingTextTween::showOrHideGroup(double shown) {
    bool hides = shown == 0;
    // A negative number changes nothing. A positive one on an inactive object leaves the flag
    // alone, so that a later update() can still fade the group in.
    if (shown < 0 || hides == _hiddenCanvasGroup || (!hides && !object().active())) return;
    _hiddenCanvasGroup = hides;
    if (object().active()) tween::fadeTo(object().getAbove<CanvasGroup>(), hides ? 0 : 1, fadeTime);
}

#include "engine/ui/input_field.hpp"

#include <cmath>

#include "base/life/world.hpp"
#include "base/text/characters.hpp"
#include "base/text/elements.hpp"
#include "base/text/utf8.hpp"
#include "base/time/clock.hpp"
#include "engine/platform/profile.hpp"
#include "engine/text/label.hpp"

const EnumNames<InputField::Kind> kinds("InputField.Kind", {{"Line", InputField::Kind::Line},
                                                            {"Lines", InputField::Kind::Lines},
                                                            {"Integer", InputField::Kind::Integer}});
const ClassInfo InputField::info("InputField", &PointerHandler::info, makes<InputField>(),
                                 {field("_label", &InputField::_label),
                                  field("_placeholder", &InputField::_placeholder),
                                  field("_cursor", &InputField::_cursor), field("_selection", &InputField::_selection),
                                  field("_kind", &InputField::_kind), field("_limit", &InputField::_limit),
                                  field("_readOnly", &InputField::_readOnly), field("_text", &InputField::_text)},
                                 {method("focus", &InputField::focus)});

namespace {
struct Focus {
    Ref<InputField> field;
    Event<InputField*> onChange;
};
PerWorld<Focus> focusState;
PerWorld<Clipboard> clipboards;

size_t codePoints(std::string_view text) {
    size_t count = 0;
    while (!text.empty()) Utf8::next(text), ++count;
    return count;
}
size_t bytesOf(std::string_view text, size_t codePoints) {
    std::string_view rest = text;
    while (codePoints-- > 0 && !rest.empty()) Utf8::next(rest);
    return text.size() - rest.size();
}
}  // namespace

Clipboard& Clipboard::current() {
    return *clipboards;
}

InputField* InputField::current() {
    return focusState->field.get();
}
Event<InputField*>& InputField::onFocus() {
    return focusState->onChange;
}

bool InputField::keyboardShows() {
    return current() && PlatformProfile::current().touch;
}

void InputField::focus() {
    if (focused() || _readOnly || !running()) return;
    if (current()) current()->unfocus();
    focusState->field = this;
    _typing = Input::current().onAct.add(this, [this](const InputAct& act) { take(act); });
    _blinkFrom = Clock::current().realTime();
    focusState->onChange(this);
    showText();
}

void InputField::unfocus() {
    if (!focused()) return;
    focusState->field = nullptr;
    _typing.disconnect();
    _anchor = _caret;
    showText();
    focusState->onChange(nullptr);
    onEndEdit(_text);
}

void InputField::onStarted() {
    _caret = _anchor = _text.size();
    showText();
}

// A tap anywhere else takes the cursor away.
void InputField::onFrame() {
    if (!focused()) return;
    for (const Touch& touch : Input::current().touches())
        if (touch.phase == Touch::Phase::Began && !object().worldRect().contains(touch.position)) return unfocus();
    showCaret();
}

// Editing

void InputField::setText(std::string text) {
    if (text == _text) return;
    _text = std::move(text);
    _caret = _anchor = _text.size();
    changed();
}

void InputField::changed() {
    _blinkFrom = Clock::current().realTime();
    showText();
    onChange(std::string(_text));
}

void InputField::insert(std::string_view typed) {
    if (_readOnly || !Utf8::valid(typed)) return;
    size_t from = std::min(_caret, _anchor), to = std::max(_caret, _anchor);
    std::string kept;
    for (std::string_view rest = typed; !rest.empty();) {
        char32_t code = Utf8::next(rest);
        bool fits = _kind == Kind::Integer ? Characters::isDigit(code) || (code == '-' && from == 0 && kept.empty())
                                           : code >= ' ' || (code == '\n' && _kind == Kind::Lines);
        if (fits) Utf8::append(kept, code);
    }
    if (_limit > 0) {
        size_t used = Utf8::units(_text) - Utf8::units(std::string_view(_text).substr(from, to - from));
        auto most = static_cast<size_t>(_limit);
        kept = std::string(Utf8::firstUnits(kept, most > used ? most - used : 0));
    }
    if (kept.empty() && from == to) return;
    _text.replace(from, to - from, kept);
    _caret = _anchor = from + kept.size();
    changed();
}

void InputField::erase(size_t from, size_t to) {
    if (_readOnly || from >= to) return;
    _text.erase(from, to - from);
    _caret = _anchor = from;
    changed();
}

size_t InputField::step(size_t from, int way) const {
    std::string_view text = _text;
    if (way > 0) {
        std::string_view rest = text.substr(from);
        return rest.empty() ? from : from + Elements::next(rest).size();
    }
    size_t at = 0;
    for (std::string_view rest = text; !rest.empty();) {
        size_t next = at + Elements::next(rest).size();
        if (next >= from) break;
        at = next;
    }
    return from == 0 ? 0 : at;
}

void InputField::moveCaret(size_t to) {
    _caret = to;
    if (!Input::current().held(Key::Shift)) _anchor = to;
    _blinkFrom = Clock::current().realTime();
    showText();
}

void InputField::take(const InputAct& act) {
    if (act.kind == InputAct::Kind::Text) insert(act.text);
    if (act.kind == InputAct::Kind::Key && act.down) press(act.key);
}

void InputField::press(Key key) {
    size_t from = std::min(_caret, _anchor), to = std::max(_caret, _anchor);
    std::string selected = _text.substr(from, to - from);
    Clipboard& clipboard = Clipboard::current();
    switch (key) {
        case Key::Left:
            return moveCaret(from != to ? from : step(_caret, -1));
        case Key::Right:
            return moveCaret(from != to ? to : step(_caret, 1));
        case Key::Home:
            return moveCaret(0);
        case Key::End:
            return moveCaret(_text.size());
        case Key::Backspace:
            return erase(from != to ? from : step(_caret, -1), to);
        case Key::Delete:
            return erase(from, from != to ? to : step(_caret, 1));
        case Key::SelectAll:
            _anchor = 0;
            _caret = _text.size();
            return showText();
        case Key::Copy:
        case Key::Cut:
            if (selected.empty()) return;
            clipboard.write ? clipboard.write(selected) : void(clipboard.kept = selected);
            if (key == Key::Cut) erase(from, to);
            return;
        case Key::Paste:
            return insert(clipboard.read ? clipboard.read() : clipboard.kept);
        case Key::Enter:
            if (_kind == Kind::Lines) return insert("\n");
            onSubmit(std::string(_text));
            return unfocus();
        default:
            return;
    }
}

// Places

size_t InputField::caret() const {
    return codePoints(std::string_view(_text).substr(0, _caret));
}
void InputField::setCaret(size_t place) {
    _caret = _anchor = bytesOf(_text, place);
    showText();
}

size_t InputField::placeAt(Vec2 worldPoint) {
    return _label ? bytesOf(_text, _label->layout().characterAt(_label->object().toLocal(worldPoint))) : _text.size();
}

void InputField::onClick(const PointerEvent& event) {
    bool selecting = event.dragged && focused();
    focus();
    if (!selecting) moveCaret(placeAt(event.position));
}

void InputField::onDragBegin(const PointerEvent& event) {
    focus();
    _caret = _anchor = placeAt(event.start);
}

void InputField::onDrag(const PointerEvent& event) {
    _caret = placeAt(event.position);
    showText();
}

void InputField::showText() {
    if (_label) _label->setTypedText(_text);
    if (_placeholder) _placeholder->object().setActive(_text.empty() && !focused());
    showCaret();
}

// Keeps the cursor inside the field: a long line slides away to the left.
void InputField::showCaret() {
    bool on = focused() && std::fmod(Clock::current().realTime() - _blinkFrom, 1.0) < 0.6;
    if (_cursor) _cursor->setActive(on);
    if (_selection) _selection->setActive(focused() && _caret != _anchor);
    if (!_label || !focused()) return;
    Object& text = _label->object();
    Rect at = _label->layout().caret(caret());
    if (_kind != Kind::Lines && text.parent()) {
        const Object& window = *text.parent();
        float right = window.toLocal(text.toWorld(at.position())).x;
        float over = right - (window.rect().endX() - 4), under = window.rect().x - right;
        if (over > 0) text.setAnchoredPosition(text.anchoredPosition() - Vec2{over, 0});
        if (under > 0) text.setAnchoredPosition(text.anchoredPosition() + Vec2{under, 0});
    }
    if (_cursor) {
        _cursor->setWorldPosition(text.toWorld(at.centre()));
        _cursor->setHeight(at.height);
    }
    if (_selection && _caret != _anchor) {
        Rect other = _label->layout().caret(codePoints(std::string_view(_text).substr(0, _anchor)));
        Rect both = Rect::around(at.position(), {other.x, at.endY()});
        _selection->setSize(both.size());
        _selection->setWorldPosition(text.toWorld(both.centre()));
    }
}

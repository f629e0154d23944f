#include "engine/ui/input_field.hpp"

#include <algorithm>
#include <cctype>
#include <cmath>

#include "base/life/world.hpp"
#include "base/text/characters.hpp"
#include "base/text/elements.hpp"
#include "base/text/strings.hpp"
#include "base/text/utf8.hpp"
#include "base/time/clock.hpp"
#include "engine/draw/canvas_group.hpp"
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
                                  field("_send", &InputField::_send), field("_readOnly", &InputField::_readOnly),
                                  field("_text", &InputField::_text)},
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

size_t lineOf(const TextLayout& layout, size_t character) {
    if (character < layout.characters().size()) return layout.characters()[character].line;
    return std::max<size_t>(layout.lines().size(), 1) - 1;
}

// How far something from `low` to `high` must go to lie in the view.
float intoView(float low, float high, float viewLow, float viewHigh) {
    return low < viewLow ? viewLow - low : high > viewHigh ? viewHigh - high : 0;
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
    if (_readOnly || !running()) return;
    if (focused()) return focusState->onChange(this);
    if (current()) current()->unfocus();
    focusState->field = this;
    _typing = Input::current().onAct.add(this, [this](const InputAct& act) { take(act); });
    _blinkFrom = Clock::current().realTime();
    focusState->onChange(this);
    showText();
}

void InputField::unfocus() {
    if (!(focusState->field == Ref(this))) return;  // also when it is about to go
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
    for (const Touch& touch : Input::current().touches()) {
        bool here =
            object().worldRect().contains(touch.position) || (_send && _send->worldRect().contains(touch.position));
        if (touch.phase == Touch::Phase::Began && !here) return unfocus();
    }
    showCaret();
}

// Editing

std::string InputField::trimmed() const {
    return std::string(Strings::trim(_text));
}

void InputField::setText(std::string text) {
    if (text == _text) return;
    _text = std::move(text);
    _caret = _anchor = _text.size();
    changed();
}

void InputField::changed() {
    _column.reset();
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

InputField::Edited InputField::edited() const {
    std::string_view text = _text;
    return {_text, Utf8::units(text.substr(0, _anchor)), Utf8::units(text.substr(0, _caret))};
}

// Only what differs is typed.
void InputField::takeOver(const Edited& edited) {
    if (_readOnly || edited == this->edited()) return;
    std::string_view was = _text, now = edited.text;
    auto splits = [](std::string_view text, size_t at) { return at < text.size() && (text[at] & 0xc0) == 0x80; };
    size_t same = 0, rest = 0, shorter = std::min(was.size(), now.size());
    while (same < shorter && was[same] == now[same]) ++same;
    while (same > 0 && (splits(was, same) || splits(now, same))) --same;
    while (rest < shorter - same && was[was.size() - rest - 1] == now[now.size() - rest - 1]) ++rest;
    while (rest > 0 && splits(now, now.size() - rest)) --rest;
    if (was != now) {
        _anchor = same;
        _caret = was.size() - rest;
        insert(std::string(now.substr(same, now.size() - rest - same)));
    }
    if (_text != edited.text) return;
    _anchor = Utf8::firstUnits(_text, edited.anchor).size();
    _caret = Utf8::firstUnits(_text, edited.caret).size();
    _blinkFrom = Clock::current().realTime();
    showText();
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
    _column.reset();
    if (!Input::current().held(Key::Shift)) _anchor = to;
    _blinkFrom = Clock::current().realTime();
    showText();
}

// Above the first line is the text's beginning, below the last its end.
void InputField::moveByLines(int lines) {
    if (!_label || _text.empty()) return;
    TextLayout& layout = _label->layout();
    Rect at = layout.caret(caret());
    float column = _column.value_or(at.x);
    size_t line = lineOf(layout, caret()) + static_cast<size_t>(lines);
    if (line < layout.lines().size())
        moveCaret(bytesOf(_text, layout.characterAt({column, layout.lines()[line].baseline})));
    else
        moveCaret(lines < 0 ? 0 : _text.size());
    _column = column;
}

size_t InputField::lineEnd(int way) const {
    if (!_label || _kind != Kind::Lines) return way < 0 ? 0 : _text.size();
    TextLayout& layout = _label->layout();
    return bytesOf(_text, layout.characterAt({static_cast<float>(way) * 1e9f, layout.caret(caret()).centre().y}));
}

void InputField::selectWord() {
    auto inWord = [this](size_t at) {
        auto byte = static_cast<unsigned char>(_text[at]);
        return byte >= 0x80 || std::isalnum(byte) || byte == '_' || byte == '\'';
    };
    _anchor = _caret;
    while (_anchor > 0 && inWord(_anchor - 1)) --_anchor;
    while (_caret < _text.size() && inWord(_caret)) ++_caret;
    showText();
}

void InputField::take(const InputAct& act) {
    if (act.kind == InputAct::Kind::Text) insert(act.text);
    if (act.kind == InputAct::Kind::Key && act.down) press(act.key);
}

namespace {
// To the next field of the same dialog, or with Shift to the one before.
void leaveTo(const InputField& field) {
    for (Object* above = field.object().parent(); above; above = above->parent()) {
        auto fields = above->getAllBelow<InputField>();
        std::erase_if(fields, [](InputField* each) { return each->readOnly(); });
        auto at = static_cast<size_t>(std::ranges::find(fields, &field) - fields.begin());
        size_t step = Input::current().held(Key::Shift) ? fields.size() - 1 : 1;
        if (fields.size() > 1) return fields[(at + step) % fields.size()]->focus();
        if (above->get<CanvasGroup>()) return;
    }
}
}  // namespace

void InputField::press(Key key) {
    size_t from = std::min(_caret, _anchor), to = std::max(_caret, _anchor);
    std::string selected = _text.substr(from, to - from);
    bool collapses = from != to && !Input::current().held(Key::Shift);
    Clipboard& clipboard = Clipboard::current();
    switch (key) {
        case Key::Left:
            return moveCaret(collapses ? from : step(_caret, -1));
        case Key::Right:
            return moveCaret(collapses ? to : step(_caret, 1));
        case Key::Up:
            return moveByLines(-1);
        case Key::Down:
            return moveByLines(1);
        case Key::Home:
            return moveCaret(lineEnd(-1));
        case Key::End:
            return moveCaret(lineEnd(1));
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
            // Nothing to paste, perhaps a picture, leaves what is selected.
            if (std::string text = clipboard.read ? clipboard.read() : clipboard.kept; !text.empty()) insert(text);
            return;
        case Key::Tab:
            return leaveTo(*this);
        case Key::Enter:
            if (_kind == Kind::Lines) return insert("\n");
            onSubmit(std::string(_text));
            return _send ? void() : unfocus();
        default:
            return;
    }
}

// Places

size_t InputField::characters(size_t bytes) const {
    return codePoints(std::string_view(_text).substr(0, bytes));
}

size_t InputField::caret() const {
    return characters(_caret);
}

size_t InputField::placeAt(Vec2 worldPoint) {
    return _label ? bytesOf(_text, _label->layout().characterAt(_label->object().toLocal(worldPoint))) : _text.size();
}

void InputField::onClick(const PointerEvent& event) {
    constexpr double doubleClick = 0.4;
    if (event.dragged && focused()) return;  // it has selected
    size_t place = placeAt(event.position);
    double now = Clock::current().realTime();
    bool again = focused() && place == _caret && now - _lastClick < doubleClick;
    _lastClick = now;
    focus();
    again ? selectWord() : moveCaret(place);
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

void InputField::showCaret() {
    bool on = focused() && std::fmod(Clock::current().realTime() - _blinkFrom, 1.0) < 0.6;
    if (_cursor) _cursor->setActive(on);
    if (!_label) return;
    scroll();
    showSelection();
    if (!_cursor || !focused()) return;
    Rect at = _label->layout().caret(caret());
    _cursor->setWorldPosition(_label->object().toWorld(at.centre()));
    _cursor->setHeight(at.height);
}

// Keeps the cursor inside the field: a long line slides away to the left, many lines go up. Never further than needed.
void InputField::scroll() {
    constexpr float cursorRoom = 2;
    Object& text = _label->object();
    TextLayout& layout = _label->layout();
    Rect view = text.rect(), all = layout.bounds();
    Rect end = layout.caret(characters(_text.size()));
    Rect at = layout.caret(caret()).moved(_scrolled);
    Vec2 wanted = focused() ? _scrolled : Vec2{};
    if (_kind == Kind::Lines) {
        if (focused()) wanted.y += intoView(at.y, at.endY(), view.y, view.endY());
        wanted.y = std::clamp(wanted.y, 0.f, std::max(0.f, view.y - end.y));
    } else {
        if (focused()) wanted.x += intoView(at.x, at.x + cursorRoom, view.x, view.endX());
        wanted.x = std::clamp(wanted.x, std::min(0.f, view.endX() - end.x - cursorRoom), std::max(0.f, view.x - all.x));
    }
    text.setAnchoredPosition(text.anchoredPosition() + wanted - std::exchange(_scrolled, wanted));
}

// One mark for each line.
void InputField::showSelection() {
    if (!_selection) return;
    if (_marks.empty()) _marks.push_back(_selection);
    TextLayout& layout = _label->layout();
    size_t from = characters(std::min(_caret, _anchor)), to = characters(std::max(_caret, _anchor)), shown = 0;
    for (const TextLine& line : layout.lines()) {
        size_t first = std::max(from, line.first), end = std::min(to, line.end);
        if (!focused() || first >= end) continue;
        if (shown == _marks.size()) {
            _marks.emplace_back(&_selection->copy(_selection->parent()));
            _marks.back()->setSiblingIndex(_selection->siblingIndex());
        }
        const TextCharacter& last = layout.characters()[end - 1];
        Rect start = layout.caret(first);
        float right = std::max(last.x + last.advance, start.x + start.height / 4);  // an empty line shows too
        Rect mark = Rect::around(start.position(), {right, start.endY()});
        if (Object* object = _marks[shown++].get()) {
            object->setSize(mark.size());
            object->setWorldPosition(_label->object().toWorld(mark.centre()));
        }
    }
    for (size_t i = 0; i < _marks.size(); ++i)
        if (_marks[i]) _marks[i]->setActive(i < shown);
}

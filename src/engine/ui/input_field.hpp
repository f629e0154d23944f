#pragma once

#include <optional>

#include "engine/input/input.hpp"
#include "engine/input/pointer_handler.hpp"

class Label;

// A line or more that the player can write. What is written is shown as it stands, never read as markup. One field at
// a time has the cursor; keys and typed text go there.
class InputField : public PointerHandler {
    REGISTERED_CLASS
public:
    enum class Kind : uint8_t { Line, Lines, Integer };

    InputField() : PointerHandler(Press | Drag) {}

    Event<const std::string&> onChange;
    Event<const std::string&> onEndEdit;  // the cursor has left
    Event<const std::string&> onSubmit;   // Enter in a single line

    const std::string& text() const { return _text; }
    std::string trimmed() const;  // without blanks around it: phones add one after each word that they suggest
    void setText(std::string text);
    int limit() const { return _limit; }  // in UTF-16 units; 0: none
    void setLimit(int units) { _limit = units; }
    bool readOnly() const { return _readOnly; }
    void setReadOnly(bool readOnly) { _readOnly = readOnly; }

    // The cursor's place, in code points.
    size_t caret() const;
    void insert(std::string_view typed);  // at the cursor, in place of what is selected, as far as the limit allows

    // The text as a device's own editor has it, with what is selected: from the anchor to the cursor, in UTF-16 units.
    struct Edited {
        std::string text;
        size_t anchor = 0, caret = 0;
        bool operator==(const Edited&) const = default;
    };
    Edited edited() const;
    void takeOver(const Edited& edited);  // as far as the field would let it be typed
    Kind kind() const { return _kind; }
    bool sends() const { return _send.get() != nullptr; }  // line after line, as in a chat

    void focus();
    void unfocus();
    bool focused() const { return current() == this; }
    static InputField* current();
    static Event<InputField*>& onFocus();  // none: the keyboard can go
    static bool keyboardShows();           // the one on the screen, which fingers need

    void onClick(const PointerEvent& event) override;
    void onDragBegin(const PointerEvent& event) override;
    void onDrag(const PointerEvent& event) override;

private:
    void onStarted() override;
    void onFrame() override;
    void onDisabled() override { unfocus(); }
    void take(const InputAct& act);
    void press(Key key);
    void moveCaret(size_t to);
    size_t placeAt(Vec2 worldPoint);
    size_t step(size_t from, int way) const;  // over one character as a person counts
    void moveByLines(int lines);
    size_t lineEnd(int way) const;
    void selectWord();
    size_t characters(size_t bytes) const;
    void erase(size_t from, size_t to);
    void changed();
    void showText();
    void showCaret();
    void scroll();
    void showSelection();

    Ref<Label> _label, _placeholder;
    Ref<Object> _cursor;     // a thin upright picture inside the label's parent
    Ref<Object> _selection;  // lies behind what is selected
    Ref<Object> _send;       // the button that does the same as Enter: both leave the cursor for the next line
    Kind _kind = Kind::Line;
    int _limit = 0;
    bool _readOnly = false;

    std::string _text;
    size_t _caret = 0, _anchor = 0;   // bytes; what lies between them is selected
    std::optional<float> _column;     // where the cursor was before it went up or down
    std::vector<Ref<Object>> _marks;  // copies of the selection, for further lines
    Vec2 _scrolled;                   // the label, from its own place
    double _blinkFrom = 0, _lastClick = -1;
    ScopedConnection _typing;
};

// What was cut or copied last. The platform brings its own.
struct Clipboard {
    static Clipboard& current();
    std::function<std::string()> read;
    std::function<void(const std::string&)> write;
    std::string kept;
};

#pragma once

#include <optional>

#include "common/localization/string_localized.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class InputField;
class Label;

// Types into an input field for the player, such as a choice of emojis: a dialog tells it which one he is writing in.
class ITextInserter {
public:
    virtual ~ITextInserter() = default;
    virtual void setInput(InputField* input) = 0;
};

// What a whole number may be; -1: no bound.
struct NumberBounds {
    int32_t max = -1, min = -1;
    bool allow(int64_t number) const { return (min == -1 || number >= min) && (max == -1 || number <= max); }
    StringLocalized explanation() const;
};

namespace Helpers {
// Lets a field take so many characters as a person counts them, however long they are written.
void updateInputLimit(InputField& input, int32_t characters);
}  // namespace Helpers

// Base of the dialogs in which the player writes one thing: a line, a longer text or a whole number. The template has a
// field for each kind, below the object of its state, so that only the one in use is seen. Enter saves a line.
class ModalTextInput : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    enum class EditType : uint8_t { SingleLine, MultiLine, Integer };
    class ParentState;
    class StateSingleLine;
    class StateMultiLine;
    class StateInteger;

    InputField* input() const;  // the one in use
    Text text() const;          // what is in it, without blanks around it
    virtual void tapSave() {}
    void afterIntro() override;

protected:
    // For `make`. At most so many characters are counted down; 0 or less: as many as he likes. Numbers are not counted.
    void edit(EditType type, const Text& original, int32_t characterMax);
    EditType editType() const { return _editType; }
    void showTitle(const Text& title);

    std::optional<int64_t> number() const;  // none when there is no number, or one that is far too long
    static void explain(const StringLocalized& message);

    enum class Counter : uint8_t { Exact, NotBelowZero };
    Counter _counter = Counter::Exact;
    bool _allowEmoji = true;

private:
    void onCreated() override;
    void showState();
    void textChanged();

    Ref<InputField> _inputSingle, _inputMulti, _inputInteger;
    Ref<Label> _titleBarText, _characterLimitText;
    Ref<Object> _characterLimitObject;  // holds the counter
    Ref<Object> _emojiPlacer;           // with an ITextInserter
    Ref<Button> _emojiButton;
    EditType _editType = EditType::SingleLine;
    int32_t _characterMax = 0;
};

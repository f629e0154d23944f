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

// Base of the dialogs in which the player writes one thing: a line, a longer text or a whole number. The template has a
// field for each kind, below the object of its state, so that only the one in use is seen. Lengths are what a person
// counts.
class ModalTextInput : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    enum class EditType : uint8_t { SingleLine, MultiLine, Integer };
    class ParentState;
    class StateSingleLine;
    class StateMultiLine;
    class StateInteger;

    InputField* input() const;  // the one in use
    Text text() const;          // what is in it
    virtual void tapSave() {}

protected:
    void onCreated() override;
    // At most so many characters, 0 or less: as many as he likes. Numbers are not counted.
    void edit(EditType type, const Text& original, int32_t characterMax);
    virtual void textChanged();
    virtual bool allowsEmoji() const { return true; }
    EditType editType() const { return _editType; }
    int32_t charactersLeft() const;  // below 0 when there are too many
    void showTitle(const Text& title);
    void showCounter(int32_t left);

    // The number that was written, if it lies between these; -1: no bound. Else tells the player what would do.
    std::optional<int32_t> number(int32_t min, int32_t max) const;
    static void explain(const StringLocalized& message);

private:
    void chooseInserter(InputField* input);

    Ref<InputField> _inputSingle, _inputMulti, _inputInteger;
    Ref<Label> _titleBarText, _characterLimitText;
    Ref<Object> _characterLimitObject;  // holds the counter
    Ref<Object> _emojiPlacer;
    Ref<Button> _emojiButton;
    EditType _editType = EditType::SingleLine;
    int32_t _characterMax = 0;
};

#include "framework/standard_dialogs/modal_text_input.hpp"

#include <algorithm>

#include "base/text/utf8.hpp"
#include "base/value/convert.hpp"
#include "common/base/texts.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "engine/ui/input_field.hpp"
#include "framework/dialogs/modal_message.hpp"

// Each state shows the child object that bears its name.
class ModalTextInput::ParentState : public StateOf<ModalTextInput> {};
class ModalTextInput::StateSingleLine : public ParentState {};
class ModalTextInput::StateMultiLine : public ParentState {};
class ModalTextInput::StateInteger : public ParentState {};

namespace {
const EnumNames<ModalTextInput::EditType> editTypes("ModalTextInput.EditType",
                                                    {{"SingleLine", ModalTextInput::EditType::SingleLine},
                                                     {"MultiLine", ModalTextInput::EditType::MultiLine},
                                                     {"Integer", ModalTextInput::EditType::Integer}});
}  // namespace

const ClassInfo ModalTextInput::info(
    "ModalTextInput", &MonoModalAnimated::info, nullptr,
    {field("_inputSingle", &ModalTextInput::_inputSingle), field("_inputMulti", &ModalTextInput::_inputMulti),
     field("_inputInteger", &ModalTextInput::_inputInteger), field("_titleBarText", &ModalTextInput::_titleBarText),
     field("_characterLimitText", &ModalTextInput::_characterLimitText),
     field("_characterLimitObject", &ModalTextInput::_characterLimitObject),
     field("_emojiPlacer", &ModalTextInput::_emojiPlacer), field("_emojiButton", &ModalTextInput::_emojiButton),
     field("_editType", &ModalTextInput::_editType)},
    {method("tapSave", &ModalTextInput::tapSave)});

StringLocalized NumberBounds::explanation() const {
    if (max == -1 && min != -1) return StringLocalized("invalid_number_greater", {min});
    if (min == -1 && max != -1) return StringLocalized("invalid_number_lower", {max});
    return StringLocalized("invalid_number_between", {std::max(min, 0), max == -1 ? INT32_MAX : max});
}

// Until the text is full, there is room for characters that are written in up to four units.
void Helpers::updateInputLimit(InputField& input, int32_t characters) {
    bool full = getTextLength(input.text()) >= characters;
    input.setLimit(full ? static_cast<int>(Utf8::units(input.text())) : 4 * characters);
}

void ModalTextInput::onCreated() {
    MonoModalAnimated::onCreated();
    showState();  // also in a preview, where nobody makes it
}

void ModalTextInput::showState() {
    if (_editType == EditType::SingleLine) toState<StateSingleLine>();
    if (_editType == EditType::MultiLine) toState<StateMultiLine>();
    if (_editType == EditType::Integer) toState<StateInteger>();
}

void ModalTextInput::edit(EditType type, const Text& original, int32_t characterMax) {
    _editType = type;
    _characterMax = type == EditType::Integer ? 0 : characterMax;
    showState();

    bool emoji = _allowEmoji && _characterMax > 0;
    if (_characterLimitObject) _characterLimitObject->setActive(_characterMax > 0);
    if (_emojiPlacer) {
        _emojiPlacer->setActive(emoji);
        if (auto* inserter = _emojiPlacer->get<ITextInserter>()) inserter->setInput(emoji ? input() : nullptr);
    }
    if (InputField* field = input()) {
        field->setLimit(0);
        field->setText(original.string());
        field->onChange.add(this, [this](const std::string&) { textChanged(); });
        if (type == EditType::SingleLine) field->onSubmit.add(this, [this](const std::string&) { tapSave(); });
    }
    textChanged();
}

void ModalTextInput::afterIntro() {
    MonoModalAnimated::afterIntro();
    if (input()) input()->focus();
}

InputField* ModalTextInput::input() const {
    const Ref<InputField>* fields[] = {&_inputSingle, &_inputMulti, &_inputInteger};
    return fields[static_cast<size_t>(_editType)]->get();
}

Text ModalTextInput::text() const {
    return input() ? Text(input()->trimmed()) : Text();
}

void ModalTextInput::showTitle(const Text& title) {
    if (_titleBarText) _titleBarText->setText(title);
}

void ModalTextInput::textChanged() {
    if (!input()) return;
    int32_t left = _characterMax - Helpers::getTextLength(input()->text());
    if (_emojiButton) _emojiButton->setInteractable(left > 1);
    if (_characterMax < 1) return;
    if (_counter == Counter::NotBelowZero) left = std::max(left, 0);
    if (_characterLimitText) _characterLimitText->setText(std::to_string(left));
    Helpers::updateInputLimit(*input(), _characterMax);
}

std::optional<int64_t> ModalTextInput::number() const {
    constexpr size_t longest = 10;  // as 2147483647 is
    Text written = text();
    return written.view().size() > longest ? std::nullopt : Convert::parseInteger(written);
}

void ModalTextInput::explain(const StringLocalized& message) {
    ModalMessage::Make(message);
}

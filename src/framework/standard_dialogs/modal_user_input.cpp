#include "framework/standard_dialogs/modal_user_input.hpp"

#include "common/base/texts.hpp"

const ClassInfo ModalUserInput::info("ModalUserInput", &ModalTextInput::info, makes<ModalUserInput>(),
                                     {field("_textHasProfanityString", &ModalUserInput::_textHasProfanityString),
                                      field("_inputCharacterLengthMessage",
                                            &ModalUserInput::_inputCharacterLengthMessage)});

void ModalUserInput::Make(const Text& inputText, const StringLocalized& titleText, SaveCallback submitCallback,
                          Step<ModalUserInput> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalUserInput>(
        [=](ModalUserInput& modal) {
            modal.initialize(inputText, titleText, submitCallback);
            if (initialization) initialization(modal);
        },
        prefabKey);
}

ModalUserInput& ModalUserInput::initialize(const Text& original, const StringLocalized& title,
                                           SaveCallback saveCallback) {
    _original = original;
    _title = title;
    _saveCallback = std::move(saveCallback);
    return *this;
}
ModalUserInput& ModalUserInput::initEditType(EditType editType) {
    _type = editType;
    return *this;
}
ModalUserInput& ModalUserInput::setCharacterCountBounds(int32_t characterMax, int32_t characterMin) {
    _characterCountMax = characterMax;
    _characterCountMin = characterMin;
    return *this;
}
ModalUserInput& ModalUserInput::setNumericValueBounds(int32_t numericValueMax, int32_t numericValueMin) {
    _numericValue = {numericValueMax, numericValueMin};
    return *this;
}
ModalUserInput& ModalUserInput::initAllowEmoji(bool allowEmoji) {
    _allowEmoji = allowEmoji;
    return *this;
}

void ModalUserInput::make() {
    ModalTextInput::make();
    _counter = Counter::NotBelowZero;
    showTitle(_title.value());
    edit(_type, _original, _characterCountMax);
}

void ModalUserInput::tapSave() {
    if (closing()) return;
    Text written = text();
    if (editType() == EditType::Integer) {
        std::optional<int64_t> value = number();
        if (!value || !_numericValue.allow(*value)) return explain(_numericValue.explanation());
        written = std::to_string(*value);
    }
    if (!accepts(written)) return;
    if (_saveCallback) _saveCallback(written);
    close();
}

bool ModalUserInput::accepts(const Text& written) const {
    int32_t length = Helpers::getTextLength(written);
    if (length < _characterCountMin || (_characterCountMax > 0 && length > _characterCountMax)) {
        explain(
            StringLocalized(_inputCharacterLengthMessage.localizationsKey(), {_characterCountMin, _characterCountMax}));
        return false;
    }
    if (*HasProfanity && (*HasProfanity)(written)) {
        explain(_textHasProfanityString);
        return false;
    }
    return true;
}

#include "framework/standard_dialogs/modal_set_field.hpp"

#include "common/base/texts.hpp"
#include "framework/standard_dialogs/draft.hpp"

const ClassInfo ModalSetField::info("ModalSetField", &ModalTextInput::info, makes<ModalSetField>());

void ModalSetField::Make(const Text& original, const Text& title, SaveAction saveAction, EditType editType,
                         int32_t characterLimit, int32_t characterMin, Step<ModalSetField> initialization,
                         const Text& prefabKey) {
    MonoModal::Make<ModalSetField>(
        [=](ModalSetField& modal) {
            modal.initialize(original, title, saveAction, editType, characterLimit, characterMin);
            if (initialization) initialization(modal);
        },
        prefabKey);
}

ModalSetField& ModalSetField::initialize(const Text& original, const Text& title, SaveAction saveAction,
                                         EditType editType, int32_t characterLimit, int32_t characterMin) {
    _original = original;
    _title = title;
    _saveAction = std::move(saveAction);
    _type = editType;
    _characterLimit = characterLimit;
    _characterMin = characterMin;
    return *this;
}

void ModalSetField::make() {
    ModalTextInput::make();
    showTitle(_title);
    edit(_type, _original, _characterLimit);
    if (_type == EditType::MultiLine) keepDraft(*input(), _title);
}

void ModalSetField::close() {
    forgetDraft(_title);
    ModalTextInput::close();
}

void ModalSetField::tapSave() {
    if (closing()) return;
    if (editType() == EditType::Integer) return saveNumber();

    int32_t length = Helpers::getTextLength(text());
    bool tooShort = length < _characterMin, tooLong = _characterLimit > 0 && length > _characterLimit;
    if (tooShort || tooLong)
        explain(StringLocalized("character_length", {std::max(_characterMin, 0), _characterLimit}));
    if (tooLong) return;  // it may have taken long to write
    if (!tooShort && _saveAction) _saveAction(text());
    close();
}

void ModalSetField::saveNumber() {
    NumberBounds bounds{_characterLimit, _characterMin};
    std::optional<int64_t> written = number();
    if (!written) return explain(bounds.explanation());
    if (!bounds.allow(*written))
        explain(bounds.explanation());
    else if (_saveAction)
        _saveAction(std::to_string(*written));
    close();
}

#pragma once

#include "framework/standard_dialogs/modal_text_input.hpp"

// Edits one field of a profile or a club. The server has the last word on it: here only what is too short or too long,
// or a number out of its bounds, is refused. A longer text that was begun is still there when the device has ended the
// game meanwhile.
class ModalSetField : public ModalTextInput {
    REGISTERED_CLASS
public:
    using SaveAction = std::function<void(const Text&)>;

    // `characterLimit` and `characterMin` bound a text's length, 0 or less: not at all; or a number, -1: not at all.
    static void Make(const Text& original, const Text& title, SaveAction saveAction, EditType editType,
                     int32_t characterLimit, int32_t characterMin, Step<ModalSetField> initialization = {},
                     const Text& prefabKey = "modal_set_field");
    ModalSetField& initialize(const Text& original, const Text& title, SaveAction saveAction, EditType editType,
                              int32_t characterLimit, int32_t characterMin);

    void make() override;
    void close() override;
    void tapSave() override;

private:
    void saveNumber();

    SaveAction _saveAction;
    Text _original, _title;
    int32_t _characterLimit = 0, _characterMin = 0;
    EditType _type = EditType::SingleLine;
};

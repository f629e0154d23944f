#pragma once

#include "base/life/world.hpp"
#include "common/localization/text_localized.hpp"
#include "framework/standard_dialogs/modal_text_input.hpp"

// Asks the player for a text or a number, and stays open until it is one that will do.
class ModalUserInput : public ModalTextInput {
    REGISTERED_CLASS
public:
    using SaveCallback = std::function<void(const Text&)>;

    static void Make(const Text& inputText, const StringLocalized& titleText, SaveCallback submitCallback,
                     Step<ModalUserInput> initialization = {}, const Text& prefabKey = "modal_user_input");

    // For the set-up.
    ModalUserInput& initialize(const Text& original, const StringLocalized& title, SaveCallback saveCallback);
    ModalUserInput& initEditType(EditType editType);
    ModalUserInput& setCharacterCountBounds(int32_t characterMax, int32_t characterMin);      // below 1: none
    ModalUserInput& setNumericValueBounds(int32_t numericValueMax, int32_t numericValueMin);  // -1: none
    ModalUserInput& initAllowEmoji(bool allowEmoji);

    // Says whether a text holds words that nobody should read. The filter brings itself; without one all texts pass.
    static inline const PerWorld<std::function<bool(const Text&)>> HasProfanity;

    void make() override;
    void tapSave() override;

private:
    bool accepts(const Text& text) const;  // else tells the player why not

    TextLocalized _textHasProfanityString{"filtered_name_warning"};
    TextLocalized _inputCharacterLengthMessage{"character_length"};
    SaveCallback _saveCallback;
    Text _original;
    StringLocalized _title;
    int32_t _characterCountMax = 0, _characterCountMin = 0;
    NumberBounds _numericValue{0, 0};
    EditType _type = EditType::SingleLine;
};

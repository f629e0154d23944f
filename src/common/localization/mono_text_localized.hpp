#pragma once

#include "common/localization/text_localized.hpp"

// Puts a localized text on its object's label, or on others, as soon as there are texts, and again when the player's
// language changes:
//   "Label": {…}, "MonoTextLocalized": {"_textDisplay": "modal_shop_title"}
class MonoTextLocalized : public Component {
    REGISTERED_CLASS
public:
    // One value for the text's placeholders.
    struct LocalizedValue {
        enum class ParameterType { CustomValue, UserName, AllianceName };
        ParameterType type = ParameterType::CustomValue;
        Text customValue;

        Text text() const;
    };

    TextLocalized& textDisplay() { return _textDisplay; }
    void updateText();

protected:
    void onCreated() override;
    void onStarted() override;

private:
    TextLocalized _textDisplay;
    std::vector<LocalizedValue> _values;
    bool _localizeOnStart = true;
};

template <>
struct ConvertType<MonoTextLocalized::LocalizedValue> : ConvertStruct<MonoTextLocalized::LocalizedValue> {};

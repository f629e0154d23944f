#pragma once

#include <vector>

#include "common/localization/string_localized.hpp"
#include "engine/text/label.hpp"

// A localized text on its labels. They show each change of it, and `show` after one of the language. In a template it
// is a field,
//   "_textTitle": {"key": "modal_shop_title", "textDisplays": ["title", "shadow"]}
// or just the key, when the code adds the labels.
class TextLocalized : public StringLocalized {
public:
    TextLocalized() = default;
    explicit TextLocalized(Text key, std::vector<Ref<Label>> textDisplays = {})
        : StringLocalized(std::move(key)), _textDisplays(std::move(textDisplays)) {}

    const std::vector<Ref<Label>>& textDisplays() const { return _textDisplays; }
    void setTextDisplays(std::vector<Ref<Label>> labels) { _textDisplays = std::move(labels); }
    void addText(Label* label);                 // once
    void setText(const StringLocalized& text);  // which takes this one's place, on the same labels
    void show();
    Text shown() const;  // by the first label

protected:
    void changed() override { show(); }

private:
    friend ConvertStruct<TextLocalized>;
    std::vector<Ref<Label>> _textDisplays;
};

template <>
const std::vector<Field> ConvertStruct<TextLocalized>::fields;
template <>
struct ConvertType<TextLocalized> : ConvertStruct<TextLocalized> {
    static TextLocalized read(const Value& value, Resolver* resolver);
};

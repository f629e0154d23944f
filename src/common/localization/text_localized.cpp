#include "common/localization/text_localized.hpp"

#include <algorithm>

#include "common/localization/text_label.hpp"

template <>
const std::vector<Field> ConvertStruct<TextLocalized>::fields{
    field("key", &TextLocalized::_localizationsKey),
    field("textDisplays", &TextLocalized::_textDisplays),
};

TextLocalized ConvertType<TextLocalized>::read(const Value& value, Resolver* resolver) {
    return value.ifText() ? TextLocalized(*value.ifText()) : ConvertStruct<TextLocalized>::read(value, resolver);
}

void TextLocalized::addText(Label* label) {
    if (std::find(_textDisplays.begin(), _textDisplays.end(), label) == _textDisplays.end())
        _textDisplays.emplace_back(label);
}

Text TextLocalized::shown() const {
    return !_textDisplays.empty() && _textDisplays[0] ? _textDisplays[0]->text() : Text();
}

void TextLocalized::setText(const StringLocalized& text) {
    StringLocalized::operator=(text);
    show();
}

void TextLocalized::show() {
    Text text = value();
    for (const Ref<Label>& label : _textDisplays)
        if (label) TextLabelExtensions::SetTextProperties(*label, text);
}

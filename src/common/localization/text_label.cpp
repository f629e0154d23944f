#include "common/localization/text_label.hpp"

#include "base/registry/enum_info.hpp"
#include "base/text/characters.hpp"
#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/base/texts.hpp"
#include "common/localization/localizations.hpp"
#include "engine/text/label.hpp"

namespace {
const Value& inMyLanguage(const Map& texts) {
    Text code = Localizations2::MyLanguageCode();
    for (const Text& key : {code, Text("m_" + code.string())})
        if (const Value* text = texts.find(key)) return *text;
    return texts["en"];
}

bool on(const Value& value) {
    return Characters::lower(Convert::text(value)) == "true";
}
float number(const Value& value) {
    return static_cast<float>(Convert::number(value).value_or(0));
}
template <class E>
void choose(E& option, const Value& name) {
    if (const int64_t* found = EnumInfo::of<E>()->find(name.text())) option = static_cast<E>(*found);
}

void setMargins(TextOptions& options, const Value& value) {
    std::vector<int32_t> margins = StringExtensions::ToIntArray(Convert::text(value), ",");
    margins.resize(4);
    options.marginLeft = static_cast<float>(margins[0]);
    options.marginTop = static_cast<float>(margins[1]);
    options.marginRight = static_cast<float>(margins[2]);
    options.marginBottom = static_cast<float>(margins[3]);
}
}  // namespace

void TextLabelExtensions::SetTextProperties(Label& label, const Value& raw) {
    Value read = raw;
    if (!raw.ifMap()) {
        Text text = Convert::text(raw);
        if (Strings::trim(text).starts_with('{')) read = Json::read(text);
        if (!read.ifMap()) return label.setText(Strings::replace(text, "\\n", "\n"));
    }
    label.setText(Convert::text(inMyLanguage(*read.ifMap())));
    Style(label, *read.ifMap());
}

void TextLabelExtensions::SetTextProperties(Label& label, const Text& text, const Map& textObject) {
    label.setText(text);
    if (!text.empty()) Style(label, textObject);
}

void TextLabelExtensions::Style(Label& label, const Map& textObject) {
    const Map* style = textObject["style"].ifMap();
    if (!style) return;

    TextOptions options = label.options();
    options.overflow = TextOverflow::Ellipsis;
    using Set = void (*)(TextOptions&, const Value&);
    static constexpr std::pair<std::string_view, Set> settings[] = {
        {"auto_size", [](TextOptions& o, const Value& v) { o.autoSize = on(v); }},
        {"auto_size_min", [](TextOptions& o, const Value& v) { o.leastSize = number(v); }},
        {"auto_size_max", [](TextOptions& o, const Value& v) { o.greatestSize = number(v); }},
        {"font_size", [](TextOptions& o, const Value& v) { o.size = number(v); }},
        {"character_spacing", [](TextOptions& o, const Value& v) { o.characterSpacing = number(v); }},
        {"line_spacing", [](TextOptions& o, const Value& v) { o.lineSpacing = number(v); }},
        {"word_spacing", [](TextOptions& o, const Value& v) { o.wordSpacing = number(v); }},
        {"paragraph_spacing", [](TextOptions& o, const Value& v) { o.paragraphSpacing = number(v); }},
        {"alignment", [](TextOptions& o, const Value& v) { choose(o.align, v); }},
        {"wrapping", [](TextOptions& o, const Value& v) { o.wrap = on(v); }},
        {"overflow", [](TextOptions& o, const Value& v) { choose(o.overflow, v); }},
        {"margins", setMargins},
        {"enable_kerning", [](TextOptions& o, const Value& v) { o.kerning |= on(v); }},
    };
    for (auto& [name, set] : settings)
        if (const Value* value = style->find(name)) set(options, *value);
    label.setOptions(options);

    if (const Value* face = style->find("font_asset")) label.setFace(Convert::text(*face));
    if (const Value* material = style->find("font_material")) label.setFontMaterial(Convert::text(*material));
    if (const Value* markup = style->find("rich_text")) label.setMarkup(on(*markup));
    if (const Value* taps = style->find("ray_cast")) label.setTakesTaps(on(*taps));
    // What else a template can set. "visible_descender" and "extra_padding" have nothing to do: lines always make room
    // for what hangs below them, and letters for their rims.
    bool more = false;
    for (auto [key, field] : {std::pair("hori_mapping", "_fillAcross"), {"vert_mapping", "_fillDown"}})
        if (const Value* name = style->find(key); name && EnumInfo::of<TextMapping>()->find(name->text())) {
            Label::info.field(field)->read(&label, *name);
            more = true;
        }
    if (const Value* escapes = style->find("parse_esc_character")) {
        Label::info.field("_escapes")->read(&label, on(*escapes));
        more = true;
    }
    if (more) label.makeGlyphs();
}

#include "common/localization/mono_text_localized.hpp"

#include "common/game/session.hpp"
#include "common/localization/localizations.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/scene/object.hpp"

using LocalizedValue = MonoTextLocalized::LocalizedValue;

const ClassInfo MonoTextLocalized::info("MonoTextLocalized", &Component::info, makes<MonoTextLocalized>(),
                                        {field("_textDisplay", &MonoTextLocalized::_textDisplay),
                                         field("_values", &MonoTextLocalized::_values),
                                         field("_localizeOnStart", &MonoTextLocalized::_localizeOnStart)},
                                        {method("updateText", &MonoTextLocalized::updateText)});

const EnumNames<LocalizedValue::ParameterType> parameterTypeNames(
    "MonoTextLocalized.LocalizedValue.ParameterType", {{"CustomValue", LocalizedValue::ParameterType::CustomValue},
                                                       {"UserName", LocalizedValue::ParameterType::UserName},
                                                       {"AllianceName", LocalizedValue::ParameterType::AllianceName}});

template <>
const std::vector<Field> ConvertStruct<LocalizedValue>::fields{
    field("type", &LocalizedValue::type),
    field("customValue", &LocalizedValue::customValue),
};

// Names were typed by players, so the label must not read them as markup.
Text LocalizedValue::text() const {
    if (type == ParameterType::CustomValue) return customValue;
    User* player = Game::Me();
    if (type == ParameterType::UserName) return player ? Markup::literal(player->name()) : Text();
    Alliance* club = player ? player->alliance() : nullptr;
    return club ? Markup::literal(club->name()) : Text();
}

void MonoTextLocalized::updateText() {
    List parameters;
    for (const LocalizedValue& value : _values) parameters.add(value.text());
    _textDisplay.apply(parameters);
}

void MonoTextLocalized::onCreated() {
    Label* own = object().get<Label>();
    if (_textDisplay.textDisplays().empty() && own) _textDisplay.addText(own);
}

void MonoTextLocalized::onStarted() {
    if (!_localizeOnStart) return;
    updateText();
    Localizations2::OnInitialized->add(this, &MonoTextLocalized::updateText);
    Localizations2::OnLanguageChanged->add(this, [this](int32_t) { updateText(); });
}

#include "features/social/words/profanity_filters.hpp"

#include "base/text/utf8.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_data_loader.hpp"
#include "framework/standard_dialogs/modal_user_input.hpp"

const ClassInfo ProfanityFilters::info(
    "ProfanityFilters", &Component::info, makes<ProfanityFilters>(),
    {field("escapedSeparatorCharactersJson", &ProfanityFilters::escapedSeparatorCharactersJson),
     field("separatorCharactersJson", &ProfanityFilters::separatorCharactersJson),
     field("characterSubstitutionsJson", &ProfanityFilters::characterSubstitutionsJson),
     field("profanitiesJson", &ProfanityFilters::profanitiesJson)});

namespace {
PerWorld<Ref<ProfanityFilters>> filter;

std::vector<Text> textsOf(const Value& list) {
    std::vector<Text> texts;
    if (list.ifList())
        for (const Value& entry : *list.ifList())
            if (entry.ifText()) texts.push_back(*entry.ifText());
    return texts;
}

std::string escaped(std::string_view character) {
    if (character == "\t") return "\\t";
    if (character == "\n") return "\\n";
    if (character == "\f") return "\\f";
    if (character == "\r") return "\\r";
    bool special = character.size() == 1 && std::string_view("\"]-=\\*+?|{[()^$.# ").find(character) != character.npos;
    return (special ? "\\" : "") + std::string(character);
}
}  // namespace

Found<ProfanityFilters> ProfanityFilters::Instance() {
    return filter->get();
}

void ProfanityFilters::onCreated() {
    if (!Instance()) Setup();
}

void ProfanityFilters::onDestroyed() {
    if (Instance() == this) *filter = nullptr;
}

void ProfanityFilters::Setup() {
    *filter = this;
    *ModalUserInput::HasProfanity = [](const Text& text) { return Instance() && Instance()->hasProfanity(text); };
    TypeDataLoader::OnTypeDataLoaded().add(this, [this] { initializeProfanityFilterList(); });
    if (TypeDataLoader::LoadComplete()) initializeProfanityFilterList();

    _separatorExpression = GenerateEscapedExpression(textsOf(Json::read(separatorCharactersJson.view())),
                                                     textsOf(Json::read(escapedSeparatorCharactersJson.view())));
    Value substitutes = Json::read(characterSubstitutionsJson.view());
    if (substitutes.ifMap())
        for (auto& [letter, signs] : *substitutes.ifMap())
            _characterExpressions[letter.string()] =
                GenerateEscapedExpression(textsOf(signs), {}, NonGreedyOneOrMoreQuantifier);
}

void ProfanityFilters::initializeProfanityFilterList() {
    bool named = Helpers::SettingExists("profanity_list");
    if (!named) Helpers::LogWarning("[Profanity]: Falling back to built in profanity list");
    Value words = named ? Helpers::settingJson("profanity_list") : Json::read(profanitiesJson.view());
    _words = words.ifList() ? WordFilter(*words.ifList()) : WordFilter();
}

bool ProfanityFilters::stringHasProfanity(std::string_view text, std::string_view pattern) {
    return Pattern(pattern, Pattern::Case::Ignored).in(text);
}

std::string ProfanityFilters::generateProfanityExpression(std::string_view word) const {
    std::string expression;
    bool first = true;
    for (std::string_view rest = word; !rest.empty(); first = false) {
        std::string_view before = rest;
        Utf8::next(rest);
        auto letter = _characterExpressions.find(before.substr(0, before.size() - rest.size()));
        if (letter == _characterExpressions.end()) continue;
        expression += (first ? "" : _separatorExpression) + letter->second;
    }
    return expression;
}

std::string ProfanityFilters::GenerateEscapedExpression(const std::vector<Text>& characters,
                                                        const std::vector<Text>& escapedCharacters,
                                                        std::string_view quantifier) {
    std::string expression = "[";
    for (const Text& ready : escapedCharacters) expression += ready.view();
    for (const Text& plain : characters) expression += escaped(plain);
    return expression + "]" + std::string(quantifier);
}

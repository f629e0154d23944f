#include "data/types/rules.hpp"

#include "common/localization/localizations.hpp"
#include "common/localization/string_localized.hpp"
#include "data/ml/functions.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/ml/value_lookup.hpp"
#include "data/types/type_select.hpp"

bool Rules::mayBeLookUp(const Value& value) {
    std::string_view text = value.text();
    size_t start = text.find_first_not_of(" \t\r\n");
    return value.ifMap() || (start != std::string_view::npos && text[start] == '{');
}

Value Rules::lookUp(const Value& value) {
    return ValueLookup::Lookup(value);
}
std::shared_ptr<TabulonML> Rules::make(const Text& text, float level, TabulonObject* who) {
    return TabulonML::Make(text, level, who);
}
double Rules::progress(TabulonML& rule) {
    return rule.progress();
}
double Rules::runCurve(const Text& text, double level) {
    return Functions::run(text, level);
}
Text Rules::languageCode() {
    return Localizations2::MyLanguageCode();
}
Text Rules::localized(const Text& key, const List& parameters) {
    return StringLocalized(key, parameters).value();
}

int32_t Rules::setting(std::string_view name) {
    TypeTable* settings = TypeSelect::Singleton().find("settings");
    TypeRow* row = settings ? settings->firstWhere("name", name) : nullptr;
    return row ? row->getInt("value") : 0;
}

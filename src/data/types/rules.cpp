#include "data/types/rules.hpp"

#include "data/types/type_select.hpp"

bool Rules::mayBeLookUp(const Value& value) {
    std::string_view text = value.text();
    size_t start = text.find_first_not_of(" \t\r\n");
    return value.ifMap() || (start != std::string_view::npos && text[start] == '{');
}

Value Rules::lookUp(const Value& value) {
    return value;
}
std::shared_ptr<TabulonML> Rules::make(const Text&, float, TabulonObject*) {
    return {};
}
double Rules::progress(TabulonML&) {
    return 0;
}
double Rules::runCurve(const Text&, double) {
    return 0;
}
Text Rules::languageCode() {
    return "en";
}
Text Rules::localized(const Text& key, const List&) {
    return key;
}

int32_t Rules::setting(std::string_view name) {
    TypeTable* settings = TypeSelect::Singleton().find("settings");
    TypeRow* row = settings ? settings->firstWhere("name", name) : nullptr;
    return row ? row->getInt("value") : 0;
}

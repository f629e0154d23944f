#include "data/types/detail/neighbours.hpp"

#include "data/types/type_select.hpp"

namespace neighbours {
bool mayBeLookUp(const Value& value) {
    if (const Text* text = value.ifText()) {
        size_t start = text->view().find_first_not_of(" \t\r\n");
        return start != std::string_view::npos && text->view()[start] == '{';
    }
    return value.ifMap() != nullptr;
}
Value lookUp(const Value& value) {
    return value;
}
std::string languageCode() {
    return "en";
}
Text localized(const Text& key, const List&) {
    return key;
}
std::shared_ptr<TabulonML> makeZML(const Text&, float, TabulonObject*) {
    return {};
}
int setting(std::string_view name) {
    TypeTable* settings = TypeSelect::Singleton().find("settings");
    TypeRow* row = settings ? settings->firstWhere("name", name) : nullptr;
    return row ? row->getInt("value") : 0;
}
double runCurve(const Text&, double) {
    return 0;
}
}  // namespace neighbours

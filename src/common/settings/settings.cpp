#include "common/settings/settings.hpp"

#include "base/log/log.hpp"
#include "base/text/characters.hpp"
#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "data/types/rules.hpp"
#include "data/types/type_data_loader.hpp"
#include "data/types/type_select.hpp"

namespace {
TypeTable* loadedTable(std::string_view name = "settings") {
    return TypeDataLoader::LoadComplete() ? TypeSelect::Singleton().find(name) : nullptr;
}
TypeRow* find(int32_t id) {
    TypeTable* table = loadedTable();
    return table ? table->find(id) : nullptr;
}
TypeRow* find(std::string_view name) {
    TypeTable* table = loadedTable();
    return table ? table->firstWhere("name", name) : nullptr;
}
TypeRow* need(int32_t id) {
    TypeRow* row = find(id);
    if (!row && TypeDataLoader::LoadComplete()) Log::missing("setting", std::to_string(id));
    return row;
}

int32_t integer(TypeRow* row, int32_t otherwise) {
    return row ? row->getInt("value") : otherwise;
}
float number(TypeRow* row, float otherwise) {
    return row ? static_cast<float>(Convert::number(row->getRaw("value")).value_or(0)) : otherwise;
}
Text text(TypeRow* row, const Text& otherwise) {
    return row ? row->getString("value") : otherwise;
}
bool flag(TypeRow* row, bool otherwise) {
    return row ? row->getInt("value") > 0 : otherwise;
}

std::optional<List> asList(const Value& value) {
    return value.ifList() ? std::optional(*value.ifList()) : std::nullopt;
}
std::vector<int32_t> integers(const std::optional<List>& list) {
    std::vector<int32_t> numbers;
    if (list)
        for (const Value& item : *list) numbers.push_back(Convert::integer32(item).value_or(0));
    return numbers;
}

template <size_t N>
std::array<float, N> vector(std::string_view text) {
    std::array<float, N> parts{};
    size_t at = 0;
    for (std::string_view piece : Strings::split(Strings::trim(text, "() "), ","))
        if (at < N) parts[at++] = static_cast<float>(Convert::parseNumber(piece).value_or(0));
    return parts;
}
Vec2 vector2(std::string_view text) {
    auto [x, y] = vector<2>(text);
    return {x, y};
}
}  // namespace

namespace Helpers {
int32_t settingInt(int32_t id) {
    return integer(need(id), 0);
}
int32_t settingInt(std::string_view name, int32_t defaultValue) {
    return integer(find(name), defaultValue);
}
float settingFloat(int32_t id) {
    return number(need(id), 0);
}
float settingFloat(std::string_view name, float defaultValue) {
    return number(find(name), defaultValue);
}
Text settingString(int32_t id) {
    return text(need(id), {});
}
Text settingString(std::string_view name, const Text& defaultValue) {
    return text(find(name), defaultValue);
}
bool settingBool(int32_t id, bool defaultValue) {
    return flag(find(id), defaultValue);
}
bool settingBool(std::string_view name, bool defaultValue) {
    return flag(find(name), defaultValue);
}

Value settingJson(int32_t id) {
    return Json::read(settingString(id));
}
Value settingJson(std::string_view name) {
    return Json::read(settingString(name, {}));
}
std::optional<List> settingList(int32_t id) {
    return asList(settingJson(id));
}
std::optional<List> settingList(std::string_view name) {
    Text text = settingString(name, {});
    return text.empty() ? List() : asList(Json::read(text));
}
std::optional<Map> settingDictionary(std::string_view name) {
    if (!TypeDataLoader::LoadComplete()) return Map();
    Value value = settingJson(name);
    return value.ifMap() ? std::optional(*value.ifMap()) : std::nullopt;
}
std::vector<int32_t> settingListInt(int32_t id) {
    return integers(settingList(id));
}
std::vector<int32_t> settingListInt(std::string_view name) {
    return integers(settingList(name));
}
std::vector<Text> settingListString(std::string_view name) {
    std::vector<Text> texts;
    if (std::optional<List> list = settingList(name))
        for (const Value& item : *list) texts.push_back(Convert::text(item));
    return texts;
}

Vec2 settingVector2(int32_t id) {
    return vector2(settingString(id));
}
Vec2 settingVector2(std::string_view name) {
    return vector2(settingString(name, {}));
}
std::array<float, 3> settingVector3(int32_t id) {
    return vector<3>(settingString(id));
}
std::array<float, 3> settingVector3(std::string_view name) {
    return vector<3>(settingString(name, {}));
}
Colour settingColor(int32_t id, const Colour& defaultColor) {
    return Colour::parse(settingString(id)).value_or(defaultColor);
}

std::shared_ptr<TabulonML> settingZML(int32_t id, float level) {
    TypeRow* row = need(id);
    return row ? row->getZML("value", level) : Rules::make("[]", 1, nullptr);
}
std::shared_ptr<TabulonML> settingZML(std::string_view name) {
    if (!TypeDataLoader::LoadComplete()) return Rules::make("[]", 1, nullptr);
    TypeRow* row = find(name);
    return row ? row->getZML("value") : nullptr;
}

bool SettingExists(std::string_view name) {
    return find(name) != nullptr;
}

Value NamingService(int32_t id, std::string_view table) {
    TypeTable* names = loadedTable(table);
    TypeRow* row = names ? names->find(id) : nullptr;
    return row ? row->getRaw("value") : Value();
}
Value NamingService(std::string_view name, std::string_view table) {
    TypeTable* names = loadedTable(table);
    TypeRow* row = names ? names->firstWhere("name", name) : nullptr;
    return row ? row->getRaw("value") : Value();
}

Text getBundlePath(int32_t id, std::string_view eventAcronym) {
    std::string pattern = Strings::replace(settingString(id), "{0}", Characters::lower(eventAcronym));
    pattern = Strings::replace(pattern, "{1}", eventAcronym);
    std::vector<std::string_view> pieces = Strings::split(pattern, ",");
    if (pieces.size() < 2) return {};
    return Json::write(List{pieces[0], pieces[1]});
}
}  // namespace Helpers

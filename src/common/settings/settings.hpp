#pragma once

#include <array>
#include <optional>
#include <string_view>
#include <vector>

#include "base/geometry/colour.hpp"
#include "base/geometry/vec2.hpp"
#include "base/value/value.hpp"

class TabulonML;

// The game's tuning, from the server's table "settings": a row's value by its id or its name, read as what the caller
// wants. Nothing is kept, so a lookup always sees the table as it is now. By name there is a default; a row that is
// missing by id is logged and reads as 0, "" or none. Before the tables are loaded all read as their defaults.
namespace Helpers {
int32_t settingInt(int32_t id);
int32_t settingInt(std::string_view name, int32_t defaultValue);
float settingFloat(int32_t id);
float settingFloat(std::string_view name, float defaultValue);
Text settingString(int32_t id);
Text settingString(std::string_view name, const Text& defaultValue);
bool settingBool(int32_t id, bool defaultValue);  // true above 0; has a default by id too
bool settingBool(std::string_view name, bool defaultValue);

// From a text that is JSON. None when it is not, or of another kind; a list by a name that is not there is empty.
Value settingJson(int32_t id);
Value settingJson(std::string_view name);
std::optional<List> settingList(int32_t id);
std::optional<List> settingList(std::string_view name);
std::optional<Map> settingDictionary(std::string_view name);
std::vector<int32_t> settingListInt(int32_t id);
std::vector<int32_t> settingListInt(std::string_view name);
std::vector<Text> settingListString(std::string_view name);

// "(1.5,2)"
Vec2 settingVector2(int32_t id);
Vec2 settingVector2(std::string_view name);
std::array<float, 3> settingVector3(int32_t id);
std::array<float, 3> settingVector3(std::string_view name);
Colour settingColor(int32_t id, const Colour& defaultColor = Colour::white);

// A rule for the preferred player. Before the tables are loaded it is the empty one.
std::shared_ptr<TabulonML> settingZML(int32_t id, float level);
std::shared_ptr<TabulonML> settingZML(std::string_view name);  // none when there is no such row

bool SettingExists(std::string_view name);

// The unconverted value of a row in any table with the columns "name" and "value".
Value NamingService(int32_t id, std::string_view table = "naming_service");
Value NamingService(std::string_view name, std::string_view table = "naming_service");

// The template source of an event's picture: the setting is a pattern "pack,path", in which {0} is the event's acronym
// in lower case and {1} the acronym as it is.
Text getBundlePath(int32_t id, std::string_view eventAcronym);
}  // namespace Helpers

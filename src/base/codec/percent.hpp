#pragma once

#include <string>
#include <string_view>

// Texts in addresses and posted forms.
namespace Percent {
// All but letters, digits and "-._~" as %XX: a part of an address.
std::string encode(std::string_view text);
// The same with "+" for blanks: a name or a value of a posted form.
std::string encodeForm(std::string_view text);

// A "%" without two digits stays as it is.
std::string decode(std::string_view text);
std::string decodeForm(std::string_view text);
}  // namespace Percent

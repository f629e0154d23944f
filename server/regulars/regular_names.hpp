#pragma once

#include <string>
#include <string_view>

#include "server/definitions/definitions.hpp"

// The regulars and their shelves are stored by their English names. Whoever speaks another language reads them in that
// one: "Heron, Shelf 4" is "Reiher, Regal 4". The words stand in the table "_regular_names".
class RegularNames {
public:
    RegularNames(const Definitions& definitions, Text language)
        : _definitions(definitions), _language(std::move(language)) {}

    // Anybody else's name stays as it is.
    std::string translate(std::string_view name) const;
    // All of them in a written reply, also where it holds JSON in a text. What people have said stays literal.
    std::string translateAll(std::string json) const;

private:
    const Definitions& _definitions;
    Text _language;
};

#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/value/value.hpp"

// What a post brings: named texts, and files. Later fields of the same name replace earlier ones.
struct Form {
    struct File {
        std::string name, fileName, bytes;
    };
    Map fields;
    std::vector<File> files;

    // None when the body is not a form of that content type, or has too many fields.
    static std::optional<Form> read(std::string_view contentType, std::string_view body);
};

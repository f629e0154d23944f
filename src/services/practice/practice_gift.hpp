#pragma once

#include <cstdint>
#include <optional>

#include "base/value/text.hpp"

// A present on the practice network, by which the practice server knows it: each friend sends at most one a day. It is
// signed as posts are, so that nobody makes himself one.
struct PracticeGift {
    int64_t day = 0;  // since 1970
    Text sender;

    Text write() const;
    static std::optional<PracticeGift> read(std::string_view text);  // none unless it is a true one
};

#pragma once

#include <optional>

#include "base/value/text.hpp"

// What the practice store gives for a pretend payment, and the practice server checks. It is signed as posts are, so
// that one for a cheap product cannot be made into one for a dear one.
struct PracticeReceipt {
    Text product;  // the id in "iaps"
    Text transaction;

    static PracticeReceipt issue(const Text& product);
    Text write() const;
    static std::optional<PracticeReceipt> read(std::string_view text);  // none unless it is a true one
};

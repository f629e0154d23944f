#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_row.hpp"

// What a tutorial's row in "tutorials" says about the feature that it introduces: the dialogs that celebrate it, where
// the player finds it, and what he gets. An unknown tutorial says nothing.
class UnlockRow {
public:
    explicit UnlockRow(int32_t tutorialId);

    Text display(std::string_view key) const;  // of its "display_content", or empty
    TabulonMLPtr payout() const;               // or none

private:
    TypeRowPtr _row;
};

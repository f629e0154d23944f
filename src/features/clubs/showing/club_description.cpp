#include "features/clubs/showing/club_description.hpp"

#include "base/value/convert.hpp"
#include "common/localization/text_localized.hpp"
#include "data/user/alliance.hpp"
#include "engine/text/label.hpp"

// Each shelf has a line of its own.
Text wordsOfRegulars(Alliance& club) {
    constexpr int32_t lines = 12;
    int32_t nth = (Convert::integer32(Value(club.id())).value_or(1) - 1) % lines + 1;
    return StringLocalized("regular_shelf", {StringLocalized("regular_shelf_" + std::to_string(nth)).value()}).value();
}

void showDescription(Alliance& club, Label& label) {
    if (club.getInt("regular") == 1)
        label.setText(wordsOfRegulars(club));
    else
        label.setTypedText(club.description());
}

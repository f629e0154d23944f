#include "features/clubs/showing/club_description.hpp"

#include "common/localization/text_localized.hpp"
#include "data/user/alliance.hpp"
#include "engine/text/label.hpp"

void showDescription(Alliance& club, Label& label) {
    if (club.getInt("regular") == 1)
        label.setText(StringLocalized("regular_shelf").value());
    else
        label.setTypedText(club.description());
}

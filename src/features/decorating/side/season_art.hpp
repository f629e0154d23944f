#pragma once

#include "base/text/characters.hpp"
#include "base/value/convert.hpp"
#include "framework/dialogs/mono_modal.hpp"

// A thing of the season that a dialog's data name by its "acronym": "Logo" of "House" is
// ["house_lobby", "VV_House_Logo"].
inline Value seasonArt(const MonoModal& dialog, std::string_view thing) {
    std::string acronym = Convert::text(dialog.data().value_or(Map())["acronym"]).string();
    return List{Characters::lower(acronym) + "_lobby", "VV_" + acronym + "_" + std::string(thing)};
}

#pragma once

#include "data/types/type_row.hpp"

// In a season of decorating each piece brings style points, which have a track of their own. Its id is no constant: the
// season's data, and that of its dialog, name it.
namespace DesignerLevels {
inline constexpr std::string_view trackKey = "designer_points_id";
// Keys of "prefabs", in the data of the season's dialog.
inline constexpr std::string_view progressDialogKey = "modal_designer_points_progress";
inline constexpr std::string_view infoDialogKey = "modal_designer_points_info";
// … which the data of those two dialogs names in turn.
inline constexpr std::string_view seasonDialogKey = "vovudi_vevov_modal";

// Of a row of "reward_milestone_targets".
inline bool isLevel(const TypeRow& target) {
    return target.getString("payout").view().find("designer_points_level") != std::string_view::npos;
}
}  // namespace DesignerLevels

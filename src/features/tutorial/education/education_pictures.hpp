#pragma once

#include "base/value/value.hpp"

// Where the pictures of an event's education lie: each is named by its pack and by itself, made from what the dialog's
// row says. A row that lacks something, or whose words could lead elsewhere, gives none.
struct EducationPictures {
    static EducationPictures ofMilestones(const Map& data);      // "PM_CD_Education_1" to 4
    static EducationPictures ofDecorating(const Map& data);      // "VV_House_Education_1_1" to 1_4 and 2_1 to 2_3
    static EducationPictures ofMoreDecorating(const Map& data);  // "VV_House_Education_Premium_1" to 3

    std::vector<Text> pages;
    Text logo;
};

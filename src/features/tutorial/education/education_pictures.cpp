/*
 * Turns an event's words into content names for its education pictures. The three makers differ in
 * pattern and in the pages they count through, but each reads its words by wordIn and returns an
 * empty set when one it needs comes back empty. The caller can thus take empty pages as the sign
 * to try another maker.
 */
#include "features/tutorial/education/education_pictures.hpp"

#include <algorithm>

#include "base/log/log.hpp"
#include "base/text/characters.hpp"
#include "base/text/format.hpp"
#include "base/value/convert.hpp"

namespace {
// Letters, digits, "_" and "-": nothing that leaves the pack or ends the text.
Text wordIn(const Map& data, std::string_view key) {
    Text word = Convert::text(data[key]);
    // The cast matters: isalnum is undefined for a negative char, as bytes beyond ASCII may be.
    auto plain = [](char c) { return isalnum(static_cast<unsigned char>(c)) || c == '_' || c == '-'; };
    const std::string& letters = word.string();
    // A text without letters passes here too, so it comes back empty with nothing logged.
    if (std::all_of(letters.begin(), letters.end(), plain)) return word;
    Log::error("\"" + letters + "\" is no name for pictures");
    return {};
}

Text name(std::string_view pattern, const List& parts) {
    return Format::compose(pattern, parts.items());
}

// "House" gives ["house_lobby","VV_House_Logo"]: the pack is in lower case, the picture keeps its
// capitals.
Text logoOf(const Text& acronym) {
    return name(R"(["{0}_lobby","VV_{1}_Logo"])", {Characters::lower(acronym), acronym});
}
}  // namespace

EducationPictures EducationPictures::ofMilestones(const Map& data) {
    Text bundle = wordIn(data, "bundle"), acronym = wordIn(data, "acronym");
    if (bundle.empty() || acronym.empty()) return {};
    EducationPictures pictures;
    for (int page = 1; page <= 4; ++page)
        pictures.pages.push_back(name(R"(["{0}","PM_{1}_Education_{2}"])", {bundle, acronym, page}));
    pictures.logo = name(R"(["{0}","PM_{1}_Logo"])", {bundle, acronym});
    return pictures;
}

EducationPictures EducationPictures::ofDecorating(const Map& data) {
    // Seven pairs, in the order in which the pages are shown. ModalEducation1 has just seven slots
    // and indexes them by page, so a longer list needs more slots there.
    constexpr std::pair<int, int> places[] = {{1, 1}, {1, 2}, {1, 3}, {1, 4}, {2, 1}, {2, 2}, {2, 3}};
    Text acronym = wordIn(data, "acronym");
    if (acronym.empty()) return {};
    EducationPictures pictures;
    for (auto [page, place] : places)
        pictures.pages.push_back(
            name(R"(["{0}_general","VV_{1}_Education_{2}_{3}"])", {Characters::lower(acronym), acronym, page, place}));
    pictures.logo = logoOf(acronym);
    return pictures;
}

EducationPictures EducationPictures::ofMoreDecorating(const Map& data) {
    Text acronym = wordIn(data, "acronym");
    if (acronym.empty()) return {};
    EducationPictures pictures;
    for (int page = 1; page <= 3; ++page)
        pictures.pages.push_back(
            name(R"(["{0}_general","VV_{1}_Education_Premium_{2}"])", {Characters::lower(acronym), acronym, page}));
    pictures.logo = logoOf(acronym);
    return pictures;
}

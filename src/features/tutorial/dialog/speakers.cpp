/*
 * Looks up a tutorial speaker's row by an id given as text, and reads the localized name from it.
 */
#include "features/tutorial/dialog/speakers.hpp"

#include "base/log/log.hpp"
#include "base/value/convert.hpp"
#include "common/localization/string_localized.hpp"
#include "data/types/type_select.hpp"

TypeRowPtr Zolvane::Tutorial::speakerRow(const Text& speaker) {
    // "default" becomes 1 and "3" becomes 3; text that yields no number becomes 0.
    int32_t id = speaker == "default" ? 1 : Convert::integer32(speaker).value_or(0);
    TypeRowPtr row = TypeSelect::Select("tutorial_speakers", id);
    if (!row) Log::error("There is no tutorial speaker " + speaker.string());
    return row;
}

Text Zolvane::Tutorial::speakerName(const TypeRowPtr& speaker) {
    return speaker && speaker->hasColumn("title") ? StringLocalized(speaker->getString("title")).value() : Text();
}

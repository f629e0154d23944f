/*
 * Draws a random line from those not yet said and keeps the said ones in the settings, one
 * character each, oldest first; count must be above 0.
 */
#include "features/progression/mascot/next_line.hpp"

#include "common/base/chance.hpp"
#include "engine/files/settings.hpp"

size_t nextLine(std::string_view list, size_t count) {
    auto letter = [](size_t line) { return static_cast<char>('0' + line); };
    std::string entry = "said_" + std::string(list), said = Settings::current().text(entry);
    if (said.size() >= count) said.clear();  // the list was longer once

    std::vector<size_t> unsaid;
    for (size_t line = 0; line < count; ++line)
        if (said.find(letter(line)) == std::string::npos) unsaid.push_back(line);
    size_t chosen = Helpers::RandomElement(unsaid);
    said += letter(chosen);
    // Of 5 lines the oldest 3 are freed and 2 stay barred; with 1 the record empties, so a line is
    // always left to draw.
    if (said.size() == count) said.erase(0, (count + 1) / 2);
    Settings::current().set(entry, said);
    return chosen;
}

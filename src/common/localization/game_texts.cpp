#include "common/localization/game_texts.hpp"

#include "base/life/world.hpp"
#include "base/text/strings.hpp"
#include "engine/files/files.hpp"

Map GameTexts::read(std::string_view file) {
    Map texts;
    std::vector<std::string_view> lines = Strings::split(file, "\n");
    std::vector<Text> columns;
    for (std::string_view name : Strings::split(lines[0], "\t")) columns.emplace_back(name);
    for (size_t line = 1; line < lines.size(); ++line) {
        std::vector<std::string_view> cells = Strings::split(lines[line], "\t");
        if (cells.size() != columns.size()) continue;
        Map row;
        for (size_t i = 1; i < cells.size(); ++i) row.set(columns[i], cells[i]);
        texts.set(cells[0], row);
    }
    return texts;
}

const Map& GameTexts::all() {
    struct Known {
        Map texts;
        Known() {
            for (const std::string& name : Files::resources().list("texts"))
                for (auto& [key, text] : read(Files::resources().read(name).value_or(""))) texts.set(key, text);
        }
    };
    static const PerWorld<Known> known;
    return known->texts;
}

#include "server/chat/game_lines.hpp"

#include <optional>

#include "base/text/strings.hpp"

namespace {
// What stands for {1}, if the line is that text.
std::optional<std::string_view> numberIn(std::string_view line, std::string_view text) {
    size_t at = text.find("{1}");
    if (at == std::string_view::npos) return line == text ? std::optional(std::string_view()) : std::nullopt;
    std::string_view before = text.substr(0, at), after = text.substr(at + 3);
    if (line.size() <= before.size() + after.size() || !line.starts_with(before) || !line.ends_with(after)) return {};
    std::string_view number = line.substr(before.size(), line.size() - before.size() - after.size());
    return number.find_first_not_of("0123456789") == std::string_view::npos ? std::optional(number) : std::nullopt;
}
}  // namespace

Value inAllLanguages(std::string_view line, std::string_view player, const Text& language,
                     const Definitions& definitions) {
    for (auto& [id, row] : definitions.rows("localizations_2")) {
        std::string_view text = row[language].text();
        if (text.find("{0}") == std::string_view::npos) continue;
        auto number = numberIn(line, Strings::replace(text, "{0}", player));
        if (!number) continue;
        Map all;
        for (auto& [column, translated] : *row.ifMap())
            if (column.size() == 2 && translated.ifText())
                all.set(column, Strings::replace(Strings::replace(translated.text(), "{0}", player), "{1}", *number));
        return all;
    }
    return line;
}

/*
 * Moves characters to their places by changing x alone; their order in the span stays that of the
 * text. A line that begins at the right is mirrored as a whole, then each stretch that runs the
 * other way is mirrored within its own place, which turns it round again.
 */
#include "engine/text/reading_order.hpp"

#include <algorithm>

#include "engine/text/device/device_text.hpp"
#include "engine/text/line_break.hpp"
#include "engine/text/text_layout.hpp"

namespace {
// Which way a character is read; blanks and signs go with those around them.
enum class Way : uint8_t { Any, Number, FromTheLeft, FromTheRight };
Way wayOf(const TextCharacter& one) {
    char32_t c = one.code;
    if (DeviceText::isFromTheRight(c)) return Way::FromTheRight;
    if (c >= '0' && c <= '9') return Way::Number;
    return LineBreak::wordPart(c) && c != RichText::picture ? Way::FromTheLeft : Way::Any;
}

// Changes sides within the place that the characters take.
void mirror(std::span<TextCharacter> characters) {
    float left = TextLayout::unlimited, right = -left;
    for (const TextCharacter& one : characters) {
        left = std::min(left, one.x);
        right = std::max(right, one.x + one.advance);
    }
    // Two characters 10 and 30 wide at 0 and 10 fill 0 to 40: the first moves to 30, the second to
    // 0.
    for (TextCharacter& one : characters) one.x = left + right - one.x - one.advance;
}
}  // namespace

void putInReadingOrder(std::span<TextCharacter> line, bool typed) {
    if (std::ranges::none_of(line, &DeviceText::isFromTheRight, &TextCharacter::code)) return;
    // Blanks at the end stay out of the mirroring, or they would push the text away from its edge.
    while (!line.empty() && (line.back().code == '\n' || LineBreak::blank(line.back().code)))
        line = line.first(line.size() - 1);
    // Relies on the order of Way: only the two directions come after Number.
    auto letter = std::ranges::find_if(line, [](Way way) { return way > Way::Number; }, wayOf);
    bool begins = typed ? letter != line.end() && wayOf(*letter) == Way::FromTheRight
                        : std::ranges::find(line, Way::FromTheLeft, wayOf) == line.end();
    if (begins) mirror(line);
    // In a line from the right, numbers count as going back too; in one from the left they stay as
    // they are.
    auto goesBack = [begins](const TextCharacter& one) {
        Way way = wayOf(one);
        return way != Way::Any && (way == Way::FromTheRight) != begins;
    };
    // Each stretch of them, with the blanks and signs inside.
    for (size_t first = 0; first < line.size(); ++first) {
        size_t end = first;
        for (size_t at = first; at < line.size(); ++at) {
            // The end moves only past characters that go back, so blanks and signs behind the last
            // of them are left out.
            if (goesBack(line[at]))
                end = at + 1;
            else if (end == first || wayOf(line[at]) != Way::Any)
                break;
        }
        if (end == first) continue;
        mirror(line.subspan(first, end - first));
        first = end - 1;
    }
}

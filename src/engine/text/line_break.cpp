/*
 * Decides from the characters around a gap whether a line may end there. between() goes through
 * its rules in order and the first that fits settles it: blanks, then hyphens and dashes, then the
 * scripts that break between any two signs.
 */
#include "engine/text/line_break.hpp"

#include <string_view>

namespace {
constexpr bool ideograph(char32_t c) {
    return (c >= 0x2e80 && c <= 0xa4cf) || (c >= 0xac00 && c <= 0xd7ff) || (c >= 0xf900 && c <= 0xfaff) ||
           (c >= 0xfe30 && c <= 0xfe4f) || (c >= 0xff00 && c <= 0xffef) || (c >= 0x20000 && c <= 0x3ffff);
}

constexpr std::u32string_view neverFirst =
    U"、。，．！？：；）〉》」』】〕〗〙〛’”…‥ーぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮ々ゝゞ!?,.:;)]}%";
constexpr std::u32string_view neverLast = U"（〈《「『【〔〖〘〚‘“([{¥$＄￥";
}  // namespace

bool LineBreak::wordPart(char32_t c) {
    if (c < 0x80) return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '\'';
    if (c < 0xc0) return c == 0xaa || c == 0xb5 || c == 0xba;
    // U+2019 stays a word part because it is also the apostrophe in "don’t".
    bool mark =
        (c >= 0x2000 && c <= 0x2bff && c != 0x2019) || (c >= 0x3000 && c <= 0x303f) || (c >= 0xff00 && c <= 0xff0f);
    return !mark && c != 0xd7 && c != 0xf7;
}

bool LineBreak::between(char32_t before, char32_t left, char32_t right) {
    if (blank(right)) return false;  // it hangs over the end
    if (blank(left) || softHyphen(left) || left == 0x200b) return true;
    // "well-known" may break after the hyphen; in " -5" the blank before it is no word part, so
    // the sign stays with its number.
    if (left == '-' || left == 0x2010 || left == 0x2013 || left == 0x2014)
        return wordPart(before) && wordPart(right);  // not "-5"
    if (!ideograph(left) && !ideograph(right)) return false;
    if (invisible(right) || left == 0x2060 || left == 0xa0 || right == 0xa0) return false;
    return neverFirst.find(right) == std::u32string_view::npos && neverLast.find(left) == std::u32string_view::npos;
}

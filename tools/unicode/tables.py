#!/usr/bin/env python3
"""Prints src/base/text/unicode_tables.hpp from the Unicode data that comes with Python."""
import unicodedata

CODES = range(0x110000)


def joins(code):
    """Continues the character before it, as a person sees it."""
    return (unicodedata.category(chr(code))[0] == "M"
            or code in (0x200C, 0x200D, 0xFF9E, 0xFF9F)
            or 0x1160 <= code <= 0x11FF or 0xD7B0 <= code <= 0xD7FB  # later parts of Korean syllables
            or 0x1F3FB <= code <= 0x1F3FF  # skin tones
            or 0xE0020 <= code <= 0xE007F)  # regions of flags


def ranges(fits):
    """Ranges of fitting codes; what is not assigned between two of them may go with them."""
    found = []
    for code in CODES:
        if fits(code):
            if found and all(unicodedata.category(chr(c)) == "Cn" for c in range(found[-1][1] + 1, code)):
                found[-1][1] = code
            else:
                found.append([code, code])
    return found


def cases():
    """Runs of capitals with the same distance to their small letters, next to each other or every second one."""
    runs = []
    for code in CODES:
        small = chr(code).lower()
        if len(small) != 1 or ord(small) == code:
            continue
        distance = ord(small) - code
        if runs:
            first, last, known, step = runs[-1]
            gap = code - last
            if known == distance and (gap == step or first == last and gap == 2):
                runs[-1] = [first, code, distance, gap]
                continue
        runs.append([code, code, distance, 1])
    return runs


def show(kind, name, rows):
    print(f"\nconstexpr {kind} {name}[] = {{")
    line = "   "
    for row in rows:
        item = " {" + ", ".join(hex(n) if i < 2 else str(n) for i, n in enumerate(row)) + "},"
        if len(line + item) > 120:
            print(line)
            line = "   "
        line += item
    print(line + "\n};")


def category(letter):
    return lambda code: unicodedata.category(chr(code))[0] == letter


print(f"""#pragma once

// Unicode {unicodedata.unidata_version}. Made by tools/unicode/tables.py; not to be edited.
namespace unicode {{
struct Range {{
    char32_t first, last;
}};
struct Case {{
    char32_t first, last;
    int toLower;  // added to a capital
    unsigned step;
}};
// clang-format off""")
show("Range", "letters", ranges(category("L")))
show("Range", "punctuation", ranges(category("P")))
show("Range", "joining", ranges(joins))
show("Case", "capitals", cases())
print("// clang-format on\n}  // namespace unicode")

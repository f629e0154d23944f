/*
 * Parses the input as markup, lays it out and looks up characters from caret positions, with a
 * font built from numbers in place of a font file. World and font are static, so they are made on
 * the first input and kept.
 */
#include <cstddef>
#include <cstdint>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "engine/text/text_layout.hpp"

namespace {
struct Faces {
    Faces() {
        List glyphs;
        // Ten numbers for each code from 32 to 126; for 'A', 65, the eighth is 20 + 2 = 22.
        for (int code = ' '; code < 127; ++code)
            for (int part : {code, 0, 0, 8, 8, 0, -8, 20 + code % 9, 0, 0}) glyphs.add(part);
        Map face{{"ascent", 40}, {"descent", -12}, {"capHeight", 33}, {"glyphs", glyphs}};
        Map page{{"width", 64}, {"height", 64}};
        Font::addIndex(Map{{"page", page}, {"size", 48}, {"faces", Map{{"text", face}}}}, nullptr);
    }
};
}  // namespace

// Any bytes as a text with markup, laid out in a narrow box that cuts it.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static World world;
    static World::Enter entered(world);
    static Faces faces;
    Log::setQuiet(true);
    RichText text;
    Markup::read({reinterpret_cast<const char*>(data), size}, Markup::Reading::Tags, text);
    TextLayout layout;
    TextOptions options;
    // The length picks the options: 10 bytes give overflow 1, no autoSize and no wrap.
    options.overflow = static_cast<TextOverflow>(size % 3);
    options.autoSize = size % 2;
    options.wrap = size % 5 != 0;
    layout.setText(text, options);
    layout.preferredSize(90);
    layout.arrange({0, 0, 90, 120});
    layout.words();
    for (size_t i = 0; i <= text.characters.size(); i += 7) layout.characterAt(layout.caret(i).centre());
    return 0;
}

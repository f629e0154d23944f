#include "engine/text/text_layout.hpp"

#include <algorithm>
#include <cmath>
#include <span>

#include "engine/text/line_break.hpp"
#include "engine/text/reading_order.hpp"

namespace {
enum : uint8_t { BreakBefore = 1, Blank = 2, NewLine = 4, Soft = 8 };

constexpr float tolerance = 0.05f;  // sizes have travelled through sums in another order
constexpr char32_t ellipsis = 0x2026;

int across(TextAlign align) {
    return static_cast<int>(align) & 3;
}
int down(TextAlign align) {
    return static_cast<int>(align) >> 2;
}

const FontGlyph* anyGlyph(const Font*& font, char32_t code) {
    const Font* own = font;
    for (int steps = 0; font && steps < 8; font = font->fallback(), ++steps)
        if (const FontGlyph* found = font->glyph(code)) return found;
    font = own;
    return nullptr;
}

// The same as the face draws others: a no-break blank as a blank; what nobody has as a question mark.
const FontGlyph* substitute(const Font*& font, char32_t code) {
    if (code == 0xa0 || code == 0x202f || LineBreak::blank(code)) return font->glyph(' ');
    if (code == 0x2010 || code == 0x2011) return font->glyph('-');
    const FontGlyph* found = anyGlyph(font, code);
    if (!found) found = anyGlyph(font, 0xfffd);
    return found ? found : font->glyph('?');
}

using Lines = std::vector<TextLine>;

// A paragraph's lines, broken a little earlier, so that no word is left alone at its end. "breakAt" breaks them for a
// width, and gives none if that takes more lines or divides a word. Centred lines become of like length.
template <typename BreakAt>
Lines balanced(Lines lines, bool centred, BreakAt breakAt) {
    constexpr float exact = 0.03f, lonely = 0.4f;
    float wide = std::ranges::max(lines, {}, &TextLine::width).width, narrow = wide / 2, step = wide * exact;
    if (centred) {
        while (wide - narrow > step) {
            float middle = (narrow + wide) / 2;
            Lines tried = breakAt(middle);
            (tried.empty() ? narrow : wide) = middle;
            if (!tried.empty()) lines = std::move(tried);
        }
        return lines;
    }
    if (lines.back().width > wide * lonely) return lines;
    for (float width = wide - step; width > narrow; width -= step) {
        Lines tried = breakAt(width);
        if (tried.empty()) break;
        if (tried.back().width > wide * lonely) return tried;
    }
    return lines;
}
}  // namespace

void TextLayout::setText(const RichText& text, const TextOptions& options) {
    _options = options;
    _typed = text.typed;
    if (!_options.font) _options.font = &Font::find("text");
    _parts.clear();
    for (auto& span : text.spans) _parts.push_back({span.format, span.format.font, 0});
    if (_parts.empty()) _parts.push_back({});
    for (Part& part : _parts)
        if (!part.font) part.font = _options.font;
    _characters.resize(text.characters.size());
    _measured.resize(text.characters.size());
    _words.clear();
    measure(text);
    markBreaks(text);
    sizeTo(_options.size);
}

// One missing letter puts the whole text into the fall-back: two faces in one line look like a mistake.
void TextLayout::applyFallback(const RichText& text) {
    std::u32string plain;
    for (char32_t code : text.characters)
        if (code != RichText::picture && !LineBreak::invisible(code) && code != 0xa0) plain += code;
    for (Part& part : _parts) part.font = &part.font->covering(plain);
}

void TextLayout::measure(const RichText& text) {
    bool fellBack = false;
    size_t span = 0, inlay = 0;
    for (size_t i = 0; i < _characters.size(); ++i) {
        while (span + 1 < text.spans.size() && text.spans[span + 1].from <= i) ++span;
        char32_t code = text.characters[i];
        TextCharacter& made = _characters[i];
        made = {};
        made.code = code;
        made.span = static_cast<uint16_t>(span);
        made.font = _parts[span].font;
        float advance = 0;

        if (inlay < text.inlays.size() && text.inlays[inlay].at == i) {
            Vec2 size = text.inlays[inlay].sprite->size;
            made.inlay = static_cast<int16_t>(inlay++);
            advance = size.y > 0 ? size.x / size.y * inlayHeight : inlayHeight;
        } else if (!LineBreak::invisible(code)) {
            made.glyph = made.font->glyph(code);
            if (!made.glyph && !LineBreak::blank(code) && !std::exchange(fellBack, true)) {
                applyFallback(text);
                span = inlay = 0;
                i = SIZE_MAX;  // from the start, in the new face
                continue;
            }
            if (!made.glyph) made.glyph = substitute(made.font, code);
            if (made.glyph) advance = made.glyph->advance * (code == '\t' ? 4 : 1);
        }

        if (i > 0 && _options.kerning && made.glyph) {
            const TextCharacter& left = _characters[i - 1];
            if (left.glyph && left.font == made.font)
                _measured[i - 1].advance += made.font->kerning(*left.glyph, *made.glyph);
        }
        if (advance > 0) advance += _options.characterSpacing / 100;
        if (LineBreak::blank(code) || code == 0xa0) advance += _options.wordSpacing / 100;
        _measured[i] = {advance, 0};
    }
}

void TextLayout::markBreaks(const RichText& text) {
    for (size_t i = 0; i < _characters.size(); ++i) {
        char32_t code = text.characters[i];
        uint8_t& breaks = _measured[i].breaks;
        if (code == '\n') breaks |= NewLine;
        if (LineBreak::blank(code)) breaks |= Blank;
        if (LineBreak::softHyphen(code)) breaks |= Soft;
        if (i == 0) continue;
        bool together = _parts[_characters[i].span].format.together && _parts[_characters[i - 1].span].format.together;
        if (!together && LineBreak::between(i > 1 ? text.characters[i - 2] : ' ', text.characters[i - 1], code))
            breaks |= BreakBefore;
    }
}

void TextLayout::sizeTo(float size) {
    _size = size;
    for (Part& part : _parts) part.size = std::max(1.f, part.format.scale * size + part.format.extra);
}

float TextLayout::advanceOf(size_t at) const {
    return _measured[at].advance * _parts[_characters[at].span].size;
}

TextLayout::Block TextLayout::breakLines(float width) {
    _lines.clear();
    Block block;
    size_t first = 0, lastBreak = 0;
    float x = 0;
    for (size_t i = 0; i < _measured.size(); ++i) {
        uint8_t breaks = _measured[i].breaks;
        if (breaks & NewLine) {
            closeLine(first, i + 1);
            first = lastBreak = i + 1;
            x = 0;
            continue;
        }
        if (breaks & BreakBefore) {
            bool soft = _measured[i - 1].breaks & Soft;
            const FontGlyph* hyphen = soft ? _characters[i].font->glyph('-') : nullptr;
            if (!hyphen || x + hyphen->advance * _parts[_characters[i].span].size <= width) lastBreak = i;
        }
        float advance = advanceOf(i);
        if (_options.wrap && !(breaks & Blank) && x + advance > width + tolerance && i > first) {
            block.wordCut |= lastBreak <= first;
            size_t end = lastBreak > first ? lastBreak : i;
            closeLine(first, end);
            first = lastBreak = end;
            x = 0;
            i = end - 1;
            continue;
        }
        x += advance;
    }
    closeLine(first, _measured.size());

    for (const TextLine& line : _lines) block.width = std::max(block.width, line.width);
    block.height = _lines.front().ascent + _lines.front().baseline - _lines.back().baseline + _lines.back().descent;
    return block;
}

// Baselines count from the first line's.
void TextLayout::closeLine(size_t first, size_t end) {
    TextLine line;
    line.first = first;
    line.end = end;
    auto include = [&](size_t span) {
        line.ascent = std::max(line.ascent, _parts[span].font->ascent() * _parts[span].size);
        line.descent = std::max(line.descent, _parts[span].font->descent() * _parts[span].size);
    };
    float x = 0;
    size_t span = SIZE_MAX;
    for (size_t i = first; i < end; ++i) {
        x += advanceOf(i);
        if (!(_measured[i].breaks & (Blank | NewLine))) line.width = x;
        if (_characters[i].span != span) include(span = _characters[i].span);
    }
    if (span == SIZE_MAX) include(first > 0 ? _characters[first - 1].span : 0);

    if (!_lines.empty()) {
        const TextLine& above = _lines.back();
        bool newParagraph = above.end > 0 && (_measured[above.end - 1].breaks & NewLine);
        float gap = _options.font->lineGap() + _options.lineSpacing / 100;
        if (newParagraph) gap += _options.paragraphSpacing / 100;
        line.baseline = above.baseline - std::max(1.f, above.descent + line.ascent + gap * _size);
    }
    _lines.push_back(line);
}

Vec2 TextLayout::preferredSize(float width) {
    Vec2 margins{_options.marginLeft + _options.marginRight, _options.marginTop + _options.marginBottom};
    sizeTo(_options.autoSize ? greatestSize() : _options.size);
    Block block = breakLines(width - margins.x);
    if (_options.mostLines > 0 && _lines.size() > static_cast<size_t>(_options.mostLines)) {
        const TextLine& last = _lines[static_cast<size_t>(_options.mostLines) - 1];
        block.height = _lines.front().ascent - last.baseline + last.descent;
    }
    return Vec2{block.width, block.height} + margins;
}

// Capitals and descenders must fit; the space that a face keeps above its capitals need not.
float TextLayout::chooseSize(Vec2 room) {
    constexpr float step = 0.5f;
    auto fits = [&](float size) {
        sizeTo(size);
        Block block = breakLines(room.x);
        float height = block.height - _lines.front().ascent + _options.font->capHeight() * size;
        bool few = _options.mostLines <= 0 || _lines.size() <= static_cast<size_t>(_options.mostLines);
        return few && !block.wordCut && block.width <= room.x + tolerance && height <= room.y + tolerance;
    };
    float greatest = greatestSize(), least = std::min(_options.leastSize, greatest);
    if (fits(greatest)) return greatest;
    int low = 0, high = static_cast<int>(std::min((greatest - least) / step, 1e6f)) + 1;
    while (high - low > 1) {
        int middle = (low + high) / 2;
        (fits(least + static_cast<float>(middle) * step) ? low : high) = middle;
    }
    float wrapped = least + static_cast<float>(low) * step;

    // One line that is a little smaller looks better than two cramped ones.
    constexpr float little = 0.75f;
    if (fits(wrapped) && _lines.size() == 1) return wrapped;
    sizeTo(greatest);
    float width = breakLines(unlimited).width;
    float single = std::floor(greatest * room.x / std::max(width, 1.f) / step) * step;
    return single >= std::max(least, wrapped * little) && fits(single) ? single : wrapped;
}

void TextLayout::arrange(const Rect& box) {
    Rect room{box.x + _options.marginLeft, box.y + _options.marginBottom,
              std::max(0.f, box.width - _options.marginLeft - _options.marginRight),
              std::max(0.f, box.height - _options.marginTop - _options.marginBottom)};
    sizeTo(_options.autoSize ? chooseSize(room.size()) : _options.size);
    breakLines(room.width);
    // More is a page to read, which wants its full width; and what begins at the top may be being typed.
    constexpr size_t few = 8;
    bool centred = across(_options.align) == 1;
    if (_options.wrap && _lines.size() > 1 && _lines.size() <= few && (centred || _options.align == TextAlign::Left)) {
        auto endsParagraph = [&](const TextLine& line) {
            return line.end > 0 && _measured[line.end - 1].breaks & NewLine;
        };
        auto endsInHyphen = [&](const TextLine& line) {
            char32_t code = line.end > 0 ? _characters[line.end - 1].code : U' ';
            return code == '-' || code == 0x2010 || LineBreak::softHyphen(code);
        };
        Lines all = _lines, best;
        for (auto first = all.begin(), last = first; first != all.end(); first = last) {
            last = std::find_if(first, all.end() - 1, endsParagraph) + 1;
            auto hyphens = std::count_if(first, last, endsInHyphen);
            auto breakAt = [&, begin = first->first, end = (last - 1)->end](float width) {
                bool cut = breakLines(width).wordCut;
                std::erase_if(_lines, [&](const TextLine& line) { return line.first < begin || line.first >= end; });
                cut |= centred && std::ranges::count_if(_lines, endsInHyphen) > hyphens;
                return cut || _lines.size() != static_cast<size_t>(last - first) ? Lines() : _lines;
            };
            Lines lines(first, last);
            if (lines.size() > 1) lines = balanced(std::move(lines), centred, breakAt);
            best.insert(best.end(), lines.begin(), lines.end());
        }
        _lines.clear();
        for (const TextLine& line : best) closeLine(line.first, line.end);
    }
    _cut = false;
    for (size_t i = 0; i < _characters.size(); ++i) {
        TextCharacter& one = _characters[i];
        one.size = _parts[one.span].size;
        one.advance = advanceOf(i);
        one.visible = one.inlay >= 0 || (one.glyph && (one.glyph->field || one.glyph->source > 0));
    }
    dropLines(room.size());
    place(room);
}

void TextLayout::dropLines(Vec2 room) {
    size_t kept = _lines.size();
    if (_options.mostLines > 0) kept = std::min(kept, static_cast<size_t>(_options.mostLines));
    if (_options.overflow != TextOverflow::Show) {
        float top = _options.font->capHeight() * _size;
        while (kept > 1 && top - _lines[kept - 1].baseline > room.y + tolerance) --kept;
    }
    bool dropped = kept < _lines.size();
    for (size_t i = _lines[kept - 1].end; i < _characters.size(); ++i) _characters[i].visible = false;
    _lines.resize(kept);
    _cut = dropped;
    if (_options.overflow == TextOverflow::Show) return;

    for (size_t i = 0; i < kept; ++i) {
        bool last = dropped && i + 1 == kept;
        if (last || _lines[i].width > room.x + tolerance) shorten(_lines[i], room.x, last);
    }
}

// Cuts a line to the width. With an ellipsis, that takes the place of the first character that is lost.
void TextLayout::shorten(TextLine& line, float width, bool always) {
    const Font* font = _parts[0].font;
    const FontGlyph* dots = _options.overflow == TextOverflow::Ellipsis ? font->glyph(ellipsis) : nullptr;
    if (!dots && always) return;
    float dotsWidth = dots ? dots->advance * _size : 0;
    size_t end = line.first;
    float x = 0, kept = 0;
    for (size_t i = line.first; i < line.end; ++i) {
        if (_measured[i].breaks & NewLine) break;
        x += _characters[i].advance;
        if (x + dotsWidth > width + tolerance) break;
        if (_measured[i].breaks & (Blank | Soft)) continue;
        end = i + 1;
        kept = x;
    }
    for (size_t i = end; i < line.end; ++i) {
        _characters[i].visible = false;
        _characters[i].advance = 0;
    }
    _cut = true;
    line.width = kept;
    if (!dots || end >= _characters.size()) return;
    TextCharacter& at = _characters[end];
    at.glyph = dots;
    at.font = font;
    at.inlay = -1;
    at.size = _size;
    at.advance = dotsWidth;
    at.visible = true;
    line.end = std::max(line.end, end + 1);
    line.width += dotsWidth;
}

void TextLayout::place(const Rect& room) {
    // In the middle of a box lie the capitals, whatever hangs below the line.
    const TextLine &top = _lines.front(), &bottom = _lines.back();
    const Part& leading = _parts[_characters.empty() ? 0 : _characters[top.first].span];
    float capitals = leading.font->capHeight() * leading.size;
    int vertical = down(_options.align);
    float baseline = vertical == 0   ? room.endY() - top.ascent
                     : vertical == 2 ? room.y + bottom.descent - bottom.baseline
                                     : room.centre().y - (capitals + bottom.baseline) / 2;

    for (size_t i = 0; i < _lines.size(); ++i) {
        TextLine& line = _lines[i];
        line.baseline += baseline;
        showHyphen(line);
        int side = across(_options.align);
        float free = room.width - line.width, stretch = 0;
        line.x = room.x + (side == 1 ? free / 2 : side == 2 ? free : 0);
        if (side == 3 && i + 1 < _lines.size() && free > 0 && !(_measured[line.end - 1].breaks & NewLine))
            stretch = justify(line, free);

        float x = line.x;
        for (size_t at = line.first; at < line.end; ++at) {
            TextCharacter& one = _characters[at];
            if (_measured[at].breaks & Blank) one.advance += stretch;
            one.x = x;
            one.baseline = line.baseline;
            one.line = static_cast<uint32_t>(i);
            x += one.advance;
        }
        putInReadingOrder(std::span(_characters).subspan(line.first, line.end - line.first), _typed);
    }
    const TextLine& last = _lines.back();
    for (size_t at = last.end; at < _characters.size(); ++at) {  // what was dropped waits at the end
        _characters[at].x = last.x + last.width;
        _characters[at].baseline = last.baseline;
        _characters[at].line = static_cast<uint32_t>(_lines.size() - 1);
        _characters[at].advance = 0;
    }
}

// A soft hyphen shows only where its line ends.
void TextLayout::showHyphen(TextLine& line) {
    if (line.end == line.first || line.end == _characters.size()) return;
    TextCharacter& last = _characters[line.end - 1];
    if (!(_measured[line.end - 1].breaks & Soft)) return;
    last.glyph = last.font->glyph('-');
    if (!last.glyph) return;
    last.advance = last.glyph->advance * last.size;
    last.visible = true;
    line.width += last.advance;
}

// How much wider each blank inside the line becomes.
float TextLayout::justify(TextLine& line, float free) {
    size_t end = line.end, blanks = 0;
    while (end > line.first && (_measured[end - 1].breaks & Blank)) --end;
    for (size_t at = line.first; at < end; ++at) blanks += (_measured[at].breaks & Blank) != 0;
    if (blanks == 0) return 0;
    line.width += free;
    return free / static_cast<float>(blanks);
}

const std::vector<TextWord>& TextLayout::words() {
    if (!_words.empty()) return _words;
    size_t first = none;
    for (size_t i = 0; i <= _characters.size(); ++i) {
        bool inside = i < _characters.size() && LineBreak::wordPart(_characters[i].code);
        if (inside && first == none) first = i;
        if (!inside && first != none) _words.push_back({std::exchange(first, none), i});
    }
    return _words;
}

Rect TextLayout::bounds() const {
    Rect all;
    for (const TextLine& line : _lines)
        all = all.joined({line.x, line.baseline - line.descent, line.width, line.ascent + line.descent});
    return all;
}

Rect TextLayout::caret(size_t character) const {
    if (_lines.empty()) return {};
    bool behind = character >= _characters.size();
    const TextLine& line = behind ? _lines.back() : _lines[_characters[character].line];
    float x = line.x;
    if (!behind)
        x = _characters[character].x;
    else if (line.end > line.first)
        x = _characters[line.end - 1].x + _characters[line.end - 1].advance;
    return {x, line.baseline - line.descent, 0, line.ascent + line.descent};
}

size_t TextLayout::characterAt(Vec2 point) const {
    size_t chosen = 0;
    while (chosen + 1 < _lines.size() && point.y < _lines[chosen].baseline - _lines[chosen].descent) ++chosen;
    if (_lines.empty()) return 0;
    const TextLine& line = _lines[chosen];
    for (size_t i = line.first; i < line.end; ++i)
        if (point.x < _characters[i].x + _characters[i].advance / 2) return i;
    // Behind the last character the next line begins already, unless there is none.
    return chosen + 1 < _lines.size() && line.end > line.first ? line.end - 1 : line.end;
}

size_t TextLayout::characterUnder(Vec2 point) const {
    for (const TextLine& line : _lines) {
        if (point.y < line.baseline - line.descent || point.y >= line.baseline + line.ascent) continue;
        for (size_t i = line.first; i < line.end; ++i)
            if (point.x >= _characters[i].x && point.x < _characters[i].x + _characters[i].advance) return i;
    }
    return none;
}

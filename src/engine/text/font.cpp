/*
 * Finds faces by name and answers for their characters, first from the glyphs of an index, then
 * from a font file or the device. An index fills the faces of the current world; a glyph that is
 * not in it gets its entry and advance when first asked for, and its picture later, in draws.
 * Pages and the time spent on making pictures are shared by all faces of the world, while a face
 * keeps its own glyphs and file.
 */
#include "engine/text/font.hpp"

#include <chrono>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "base/value/json.hpp"
#include "engine/draw/texture.hpp"
#include "engine/files/files.hpp"
#include "engine/text/device/device_text.hpp"
#include "engine/text/field_page.hpp"
#include "engine/text/font_file.hpp"

namespace {
// Until then rare glyphs are missing.
bool anyComes(const std::vector<std::string>& files) {
    return std::any_of(files.begin(), files.end(), [](auto& name) { return Files::resources().comes(name); });
}
}  // namespace

// The faces of a world, and the pages with the glyphs that it made itself.
struct Font::Faces {
    std::vector<std::unique_ptr<Font>> fonts;
    Font empty;  // when there is no index
    bool sought = false;
    std::vector<FieldPage> pages;
    int64_t frame = -1;
    double spent = 0;  // seconds of this frame on making glyphs

    Font* find(std::string_view name) {
        for (auto& font : fonts)
            if (font->_name == name) return font.get();
        return nullptr;
    }
};

Font::Font() = default;
Font::~Font() = default;

Font::Faces& Font::faces() {
    static const PerWorld<Faces> all;
    return *all;
}

const Font& Font::find(std::string_view name) {
    Faces& all = faces();
    if (Font* found = all.find(name)) return *found;
    // Marked as sought before reading, so a missing index is tried once, and the call of find
    // below cannot come here again. Faces that were added earlier keep the game's own index from
    // being read.
    if (all.fonts.empty() && !std::exchange(all.sought, true)) {
        auto read = [&game = Files::resources()](std::string_view file) { return game.read(file); };
        auto index = read("fonts/glyphs.json");
        if (index && addIndex(Json::read(*index), read)) return find(name);
        Log::warning("There are no faces: texts stay blank");
    }
    // This face has no name, by which Label::prepare knows that it should ask again.
    if (all.fonts.empty()) return all.empty;
    Log::error("There is no face \"" + std::string(name) + "\"");
    return *all.fonts.front();
}

bool Font::addIndex(const Value& index, Reader read) {
    const Value& page = index["page"];
    const Map* list = index["faces"].ifMap();
    float size = static_cast<float>(index["size"].number());
    // All measures are divided by the size. Written this way round, the test turns away NaN too.
    if (!list || !(size > 0)) {
        Log::error("The glyph index is damaged: texts cannot be shown");
        return false;
    }
    // Shared, because the faces and the texture's maker both read files after this call has
    // returned.
    auto reader = std::make_shared<Reader>(std::move(read));
    std::string file(page["file"].text());
    auto field =
        std::make_shared<Texture>(static_cast<int>(page["width"].integer()), static_cast<int>(page["height"].integer()),
                                  [reader, file] { return readField(*reader, file); });
    Faces& all = faces();
    for (auto& [name, face] : *list) {
        Font* font = all.find(name);
        // A known face is changed in place, and the list holds pointers, so references from find
        // stay good when faces are added.
        if (!font) font = all.fonts.emplace_back(std::make_unique<Font>()).get();
        font->_name = name.string();
        font->_reader = reader;
        font->read(face, size, field);
    }
    return true;
}

void Font::read(const Value& face, float size, const std::shared_ptr<Texture>& field) {
    auto measure = [&](const Value& value, float otherwise) {
        return value.none() ? otherwise : static_cast<float>(value.number()) / size;
    };
    _ascent = measure(face["ascent"], _ascent);
    // The index has the descent as a negative number: -12 at a size of 48 becomes 0.25. The old
    // value is negated on its way in, so that it comes out unchanged when the index says nothing.
    _descent = -measure(face["descent"], -_descent);
    _lineGap = measure(face["lineGap"], _lineGap);
    _capHeight = measure(face["capHeight"], _capHeight);
    _fallback = face["fallback"].text();
    _field = field;
    if (const Text* own = face["font"].ifText()) _ownFiles = {own->string()};
    _drawnByDevice = face["ofDevice"].flag();

    auto number = [](const List& list, size_t at) { return static_cast<float>(list[at].number()); };
    auto code = [](const List& list, size_t at) { return static_cast<char32_t>(list[at].integer()); };
    // Pairs in a flat list: the character asked for, then the one to look up in the font's file
    // instead.
    if (const List* pairs = face["swap"].ifList())
        for (size_t i = 0; i + 1 < pairs->size(); i += 2) _swap[code(*pairs, i)] = code(*pairs, i + 1);
    if (const List* glyphs = face["glyphs"].ifList()) {
        // Code, x, y, width, height, left, top, advance, kerning row and kerning column. An
        // incomplete group at the end is ignored.
        constexpr size_t each = 10;
        _glyphs.reserve(glyphs->size() / each);
        for (size_t i = 0; i + each <= glyphs->size(); i += each) {
            FontGlyph& glyph = _glyphs[code(*glyphs, i)];
            glyph.part = {number(*glyphs, i + 1), number(*glyphs, i + 2), number(*glyphs, i + 3),
                          number(*glyphs, i + 4)};
            float left = number(*glyphs, i + 5), top = number(*glyphs, i + 6);
            glyph.box = {left / size, -(top + glyph.part.height) / size, glyph.part.width / size,
                         glyph.part.height / size};
            glyph.advance = number(*glyphs, i + 7) / size;
            glyph.kernRow = static_cast<int16_t>((*glyphs)[i + 8].integer());
            glyph.kernColumn = static_cast<int16_t>((*glyphs)[i + 9].integer());
            glyph.field = glyph.part.empty() ? nullptr : field.get();
        }
    }
    _kerningColumns = static_cast<size_t>(std::max<int64_t>(0, face["kerningColumns"].integer()));
    _kerning.clear();
    if (const List* kerning = face["kerning"].ifList())
        for (size_t i = 0; i < kerning->size(); ++i) _kerning.push_back(number(*kerning, i) / size);
}

const FontFile* Font::file() const {
    // While a file is still on its way nothing is settled. After that the search happens once, and
    // its result stays, even if it is none.
    if (_fileSought || anyComes(_ownFiles)) return _file.get();
    _fileSought = true;
    for (const std::string& name : _ownFiles)
        if (auto bytes = _reader && *_reader ? (*_reader)(name) : std::nullopt)
            if ((_file = FontFile::open(std::move(*bytes)))) return _file.get();
    // The device steps in when none of the face's own files could be opened.
    if (_drawnByDevice) _file = DeviceText::font();
    return _file.get();
}

const FontGlyph* Font::findGlyph(char32_t code) const {
    auto found = _glyphs.find(code);
    if (found == _glyphs.end()) {
        // Nothing may be noted down yet: an entry made now would say for good that the face lacks
        // the character.
        if (!_fileSought && anyComes(_ownFiles)) return nullptr;
        auto swapped = _swap.find(code);
        const FontFile* source = file();
        FontGlyph made;
        made.source = source ? source->glyph(swapped == _swap.end() ? code : swapped->second) : 0;
        // A lack is kept as an entry too, so the file is not asked again. Baked glyphs keep a
        // source of 0 and pass the test below.
        if (made.source == 0)
            made.source = -1;
        else
            made.advance = source->advance(made.source);
        found = _glyphs.emplace(code, made).first;
    }
    if (found->second.source < 0) return nullptr;
    // Entries of an unordered_map stay where they are when it grows, so these pointers last.
    if (code < 256) _near[code] = &found->second;
    return &found->second;
}

const Font* Font::fallback() const {
    return _fallback.empty() ? nullptr : faces().find(_fallback);
}

const Font& Font::covering(std::u32string_view text) const {
    const Font* best = this;
    size_t fewest = SIZE_MAX;
    int steps = 0;  // an index may send us in a circle
    for (const Font* font = this; font && steps < 8; font = font->fallback(), ++steps) {
        size_t missing = 0;
        for (char32_t code : text)
            if (code > ' ' && !font->glyph(code)) ++missing;
        // On a tie the earlier face wins, so this one is kept unless a fall-back lacks fewer
        // characters.
        if (missing < fewest) {
            fewest = missing;
            best = font;
        }
        if (missing == 0) break;
    }
    return *best;
}

bool Font::draws(const FontGlyph& glyph) const {
    if (glyph.field || glyph.source <= 0) return true;
    // A page of Chinese needs a hundred new glyphs: they appear over some frames instead of holding one up. Where time
    // stands still, what one sees must not depend on how fast this machine is.
    constexpr double share = 0.003;
    Faces& all = faces();
    if (std::exchange(all.frame, Clock::current().frameNumber()) != all.frame) all.spent = 0;
    // Looked at before a glyph is begun, not during it: after 0.002 seconds one more is still
    // made, however long it takes, and the one after it has to wait.
    if (all.spent >= share && !Clock::current().fake()) return false;

    auto start = std::chrono::steady_clock::now();
    // A source above 0 came from this face's file, so the file is there. The glyph must therefore
    // be one of this face.
    GlyphField field = _file->field(glyph.source);
    // The glyph is an entry of `_glyphs`, so whoever asks for the character later gets the picture
    // too.
    auto& made = const_cast<FontGlyph&>(glyph);
    if (field.width == 0) {
        made.source = 0;  // a blank
        return true;
    }
    if (all.pages.empty() || !all.pages.back().add(field, made)) {
        all.pages.emplace_back();
        // What does not fit on an empty page fits on none, and becomes a blank instead of being
        // tried in each frame.
        if (!all.pages.back().add(field, made)) made.source = 0;
    }
    all.spent += std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    return true;
}

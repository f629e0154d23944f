/*
 * Turns a folder of drawings into texture pages and a JSON index of where each picture lies.
 * Building an Atlas reads the SVGs, settles page and scale for each and queues them for the
 * raster. pack() draws them, places them page by page and has the puppets checked; save() and
 * sheet() only read its results and so must come after it. Pictures, page names and raster numbers
 * lie in three vectors that grow together and are joined by index. An exception on the way ends
 * the program with its message and a 1.
 */
#include <algorithm>
#include <cmath>
#include <deque>
#include <exception>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>
#include <map>
#include <sstream>
#include <stdexcept>

#include "tools/atlas/pack.hpp"
#include "tools/atlas/puppet.hpp"
#include "tools/atlas/raster.hpp"
#include "tools/atlas/sheet.hpp"
#include "tools/atlas/svg.hpp"
#include "tools/support/files.hpp"

// Packs the SVGs of the art folder into texture pages and writes their index; see README.md.

namespace fs = std::filesystem;

namespace {
struct Folder {
    std::string page;
    double scale = 1;  // pixels per unit
};

// A folder is a page by itself, at the scale of the folder around it, unless its page.txt says otherwise. The page
// "alone" stands for one for each picture.
Folder folderOf(const fs::path& art, const fs::path& folder) {
    // The art folder itself ends the recursion, at one pixel per unit, and no page.txt is looked
    // for there.
    if (folder.empty()) return {"main"};
    // Only the scale comes from the folder around it, not the page: rooms/beach becomes the page
    // rooms-beach at the scale of rooms.
    Folder found{folder.generic_string(), folderOf(art, folder.parent_path()).scale};
    // The page's name becomes a file name, where a slash would mean a folder.
    std::replace(found.page.begin(), found.page.end(), '/', '-');
    fs::path file = art / folder / "page.txt";
    // Both values are needed, and they replace the ones worked out above.
    if (fs::exists(file) && !(std::istringstream(read(file)) >> found.page >> found.scale))
        throw std::runtime_error(file.string() + " must name a page and its pixels per unit");
    return found;
}

// A picture may show a part of one beside it: <image href="scene.svg"/> stands for all of that.
std::string readWithNeighbours(const fs::path& file) {
    constexpr std::string_view open = "<image href=\"", close = ".svg\"/>";
    std::string svg = read(file);
    // When there is no opening part, the second search starts beyond the end and fails too, so one
    // check covers both.
    size_t begin = svg.find(open), end = svg.find(close, begin);
    if (end == std::string::npos) return svg;
    std::string neighbour = svg.substr(begin + open.size(), end - begin - open.size()) + ".svg";
    // Replaces the first such image only. The neighbour goes in as it is, and an image within it
    // is not followed.
    return svg.replace(begin, end + close.size() - begin, read(file.parent_path() / neighbour));
}

// Everything between reading the art and writing the pages.
class Atlas {
public:
    Atlas(const fs::path& art, const fs::path& cache) : _art(art), _raster(cache) {
        std::vector<fs::path> files;
        for (const auto& entry : fs::recursive_directory_iterator(art))
            if (entry.path().extension() == ".svg") files.push_back(entry.path());
        // Folders are listed in no fixed order; sorted, the same art gives the same order of
        // pictures anywhere.
        std::sort(files.begin(), files.end());
        for (const fs::path& file : files) {
            // The name is the path below the art folder without its ending: rooms/sofa.svg becomes
            // rooms/sofa.
            std::string name = file.lexically_relative(art).replace_extension().generic_string();
            try {
                add(SvgPicture(name, readWithNeighbours(file)));
            } catch (const std::exception& error) {
                throw std::runtime_error(file.string() + ": " + error.what());
            }
        }
    }

    void pack() {
        _raster.run();
        std::map<std::string, std::vector<PackedPicture*>> byPage;
        // From here on there are pointers into _pictures, which the packer works through. They
        // hold because pictures are added only by the constructor.
        for (size_t i = 0; i < _pictures.size(); ++i) {
            _pictures[i].pixels = &_raster[_rasterOf[i]];
            byPage[_pageOf[i]].push_back(&_pictures[i]);
        }
        // "main" first: it is what every screen needs.
        if (auto main = byPage.extract("main")) _packer.pack(main.key(), main.mapped());
        // "main" has been taken out of the map, so it is not packed twice. The others follow in
        // the order of their names.
        for (auto& [page, pictures] : byPage) _packer.pack(page, pictures);
        for (const Puppet& puppet : _puppets) {
            std::vector<const PackedPicture*> parts;
            // The parts of a puppet lie one after another in _pictures, in the order of its rig.
            for (size_t i = 0; i < puppet.rig.parts.size(); ++i) parts.push_back(&_pictures[puppet.firstPart + i]);
            provePuppet(puppet.whole.name, _raster[puppet.wholeRaster], parts, _packer.pages);
        }
    }

    void save(const fs::path& output) const {
        fs::remove_all(output / "art");  // pages come and go
        for (const Page& page : _packer.pages) {
            fs::path file = output / "art" / (page.name + ".pix");
            // The folder was emptied above, so a file that is there already comes from this same
            // run.
            if (fs::exists(file)) throw std::runtime_error("two pages are named " + page.name);
            write(file, PixelFile::encode(page.pixels));
        }
        for (const Puppet& puppet : _puppets) {
            // Only the last part of the name is kept: people/cook gives cook.rig.json.
            std::string name = fs::path(puppet.whole.name).filename().string();
            write(output / "puppets" / (name + ".rig.json"), puppetRig(puppet.whole, puppet.rig));
        }
        write(output / "art" / "atlas.json", index());
        for (const Page& page : _packer.pages)
            std::cout << page.name << ": " << page.pixels.width << " x " << page.pixels.height << "\n";
    }

    void sheet(const std::string& file, const std::string& font) const {
        drawSheet(file, font, _packer.pages, _pictures);
    }

private:
    // Keeps what the check in pack() needs: the raster of the whole character at full scale and
    // the index of its first part among the pictures.
    struct Puppet {
        SvgPicture whole;
        SvgPuppet rig;
        size_t wholeRaster;
        size_t firstPart;
    };

    void add(const SvgPicture& svg) {
        Folder folder = folderOf(_art, fs::path(svg.name).parent_path());
        // A scale in the drawing goes before that of its folder.
        double scale = svg.scale > 0 ? svg.scale : folder.scale;
        // Asked before the drawing's own page is applied, since in such a folder the picture's
        // name decides in the end: rooms/sofa gets the page rooms-sofa.
        bool alone = folder.page == "alone";
        if (!svg.page.empty()) folder.page = svg.page;
        if (alone) std::replace_copy(svg.name.begin(), svg.name.end(), std::back_inserter(folder.page = ""), '/', '-');
        // Pivots mark a character with movable parts. Anything else is one picture, or two if it
        // also wants a soft one.
        if (svg.text.find("data-pivot=") == std::string::npos) {
            addPicture(svg, svg.name, svg.text, folder.page, scale);
            // Marks the picture that was just added, so it has to follow addPicture() directly.
            _pictures.back().alone = alone;
            if (svg.soft > 0) {
                // The same drawing once more at a scale of its own, on the same page as the first.
                addPicture(svg, svg.name + "-soft", svg.text, folder.page, svg.soft);
                _pictures.back().alone = true;
            }
            return;
        }
        // A character is packed in parts, and once more as a small whole for portraits.
        addPicture(svg, svg.name, svg.text, folder.page, scale / 2);
        // The count is taken after the portrait and before the parts, which makes it the index of
        // the first part. The raster added here belongs to no picture and serves the check only.
        Puppet puppet{svg, SvgPuppet(svg), addRaster(svg, svg.text, scale), _pictures.size()};
        for (const SvgPuppet::Part& part : puppet.rig.parts)
            addPicture(svg, svg.name + "/" + part.name, part.svg, folder.page, scale);
        _puppets.push_back(std::move(puppet));
    }

    void addPicture(const SvgPicture& svg, const std::string& name, const std::string& text, const std::string& page,
                    double scale) {
        PackedPicture picture;
        picture.name = name;
        picture.scale = scale;
        picture.width = svg.width;
        picture.height = svg.height;
        picture.tint = svg.tint;
        picture.sliced = svg.sliced;
        picture.slice = svg.slice;
        // The three vectors must grow together, because pack() finds the page and the raster by
        // the picture's index.
        _pictures.push_back(picture);
        _pageOf.push_back(page);
        _rasterOf.push_back(addRaster(svg, text, scale));
    }

    size_t addRaster(const SvgPicture& svg, const std::string& text, double scale) {
        // Rounded to whole pixels: 33 units at a scale of 1.5 are 49.5 and become 50.
        return _raster.add(text, static_cast<int>(std::lround(svg.width * scale)),
                           static_cast<int>(std::lround(svg.height * scale)));
    }

    std::string index() const {
        std::ostringstream out;
        out << "{\"pages\": [";
        // Begins as a mere line break and becomes a comma after the first entry, so no comma
        // stands before the first or after the last.
        const char* comma = "\n";
        for (const Page& page : _packer.pages) {
            out << comma << "  {\"file\": \"art/" << page.name << ".pix\", \"width\": " << page.pixels.width
                << ", \"height\": " << page.pixels.height << "}";
            comma = ",\n";
        }
        out << "],\n \"pictures\": {";
        comma = "\n";
        for (const PackedPicture& p : _pictures) {
            // Place, w and h are in pixels of the page; "size" and "at" are in units of the
            // drawing. A left of 6 at a scale of 2 is written as 3.
            out << comma << "  \"" << p.name << "\": {\"page\": " << p.page << ", \"x\": " << p.x << ", \"y\": " << p.y
                << ", \"w\": " << p.w << ", \"h\": " << p.h << ", \"scale\": " << p.scale << ", \"size\": [" << p.width
                << ", " << p.height << "], \"at\": [" << p.left / p.scale << ", " << p.top / p.scale << "]";
            if (p.sliced)
                out << ", \"slice\": [" << p.slice[0] << ", " << p.slice[1] << ", " << p.slice[2] << ", " << p.slice[3]
                    << "]";
            if (p.opaque) out << ", \"opaque\": true";
            // Writes the rectangles as one flat list, four numbers each, and nothing at all when
            // there are none.
            auto writeParts = [&](const char* name, const std::vector<PackedPicture::Part>& parts) {
                const char* between = ": [";
                if (!parts.empty()) out << ", \"" << name << '"';
                for (auto [x, y, width, height] : parts) {
                    // From the drawing's pixels to those of the page: with left at 2 and the
                    // picture at 100, an x of 12 becomes 110.
                    out << between << x - p.left + p.x << ", " << y - p.top + p.y << ", " << width << ", " << height;
                    between = ", ";
                }
                if (!parts.empty()) out << "]";
            };
            // A width of zero means that there is no solid part.
            if (p.solid[2] > 0) writeParts("solid", {p.solid});
            writeParts("inked", p.inked);
            if (p.tint) out << ", \"tint\": true";
            out << "}";
            comma = ",\n";
        }
        out << "}}\n";
        return out.str();
    }

    fs::path _art;
    Raster _raster;
    Packer _packer;
    std::deque<Puppet> _puppets;
    std::vector<PackedPicture> _pictures;
    std::vector<std::string> _pageOf;
    std::vector<size_t> _rasterOf;
};
}  // namespace

int main(int count, char** arguments) {
    std::vector<std::string> given(arguments + 1, arguments + count);
    // The sheet and its font come together or not at all. A wrong count ends with 2, to tell it
    // from the 1 of a failed run.
    if (given.size() != 3 && given.size() != 5) {
        std::cerr << "atlas ART OUTPUT CACHE [SHEET.png FONT]\n";
        return 2;
    }
    try {
        // The cache is the third argument, although the Atlas takes it second.
        Atlas atlas(given[0], given[2]);
        atlas.pack();
        atlas.save(given[1]);
        if (given.size() == 5) atlas.sheet(given[3], given[4]);
    } catch (const std::exception& error) {
        std::cerr << "atlas: " << error.what() << "\n";
        return 1;
    }
}

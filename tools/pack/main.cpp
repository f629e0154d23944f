/*
 * Reads each file that the folder lists into memory, makes one archive of them and writes it out.
 * Anything that fails on the way is thrown as a GameError inside the guard, whose result becomes
 * the exit status.
 */
#include <iostream>

#include "base/life/guard.hpp"
#include "base/life/world.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/whole_file.hpp"
#include "engine/packs/archive.hpp"

// pack FOLDER FILE: makes a content pack of all that is in the folder.
int main(int count, char** words) {
    if (count != 3) {
        std::cerr << "usage: pack FOLDER FILE\n";
        return 2;
    }
    World world;
    World::Enter here(world);
    return guard("packing",
                 [&] {
                     DesktopFolder folder(words[1]);
                     std::vector<std::pair<std::string, std::string>> files;
                     for (auto& path : folder.list()) {
                         auto bytes = folder.read(path);
                         if (!bytes) throw GameError("cannot read " + path);
                         files.emplace_back(path, std::move(*bytes));
                     }
                     // Checked before the output is opened, so an empty folder never gets as far
                     // as the file.
                     if (files.empty()) throw GameError("there is nothing in " + std::string(words[1]));
                     WholeFile file(words[2]);
                     // Finishing is tried only after the write succeeded; if either fails, the
                     // file itself tells why.
                     if (!file.write(PackArchive::make(files)) || !file.finish()) throw GameError(file.error());
                     std::cout << files.size() << " files\n";
                 })
               ? 0
               : 1;
}

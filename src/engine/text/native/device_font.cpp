/*
 * Opens the first font of the device that can be read and parsed, or gives none. Pictures and
 * words are not offered here; takeWord() returns 0, which makes the reader of rich text keep the
 * character itself.
 */
#include "engine/files/desktop_folder.hpp"
#include "engine/text/device_text.hpp"
#include "engine/text/font_file.hpp"

std::unique_ptr<FontFile> FontFile::ofDevice(const std::vector<std::string>& paths, int index) {
    // The first character of each path is dropped, so a path must not be empty.
    for (const std::string& path : paths)
        if (auto bytes = DesktopFolder("").read(std::string_view(path).substr(1)))
            if (auto file = open(std::move(*bytes), index)) return file;
    return nullptr;
}

SpritePtr DeviceText::picture(std::string_view) {
    return nullptr;
}
char32_t DeviceText::takeWord(std::string_view&) {
    return 0;
}

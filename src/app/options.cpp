#include "app/options.hpp"

#include <charconv>
#include <string_view>

namespace {
bool readNumber(std::string_view text, int& number) {
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() && number > 0 && number <= 1'000'000;
}
}  // namespace

const char* Options::help() {
    return "marigale [options]\n"
           "  --shot FILE.png       draws without a window, writes the last frame and ends\n"
           "  --frames N            ends after so many frames\n"
           "  --every N             with --shot: also FILE-N.png, FILE-2N.png and so on, of those frames\n"
           "  --size WxH            of the window or the picture, in pixels\n"
           "  --profile NAME        behaves like that device: see content/profiles\n"
           "  --server URL          plays on that server\n"
           "  --folder FOLDER       keeps the device's files there\n"
           "  --link URL            as if it were opened with this link\n"
           "  --screen NAME         begins with that screen\n"
           "  --preview TEMPLATE    shows a template by itself; several stand side by side\n"
           "  --record FILE         keeps all input in a journal\n"
           "  --replay FILE         plays a journal back\n"
           "  --record-sound FILE   writes what is heard as WAV\n";
}

std::string Options::read(int count, char** arguments) {
    for (int i = 1; i < count; ++i) {
        std::string_view name = arguments[i];
        std::string value;
        if (size_t equals = name.find('='); equals != name.npos) {
            value = name.substr(equals + 1);
            name = name.substr(0, equals);
        } else if (i + 1 < count)
            value = arguments[++i];
        if (value.empty()) return std::string(name) + " wants a value";
        if (name == "--shot")
            shot = value;
        else if (name == "--frames") {
            if (!readNumber(value, frames)) return "--frames wants a number";
        } else if (name == "--every") {
            if (!readNumber(value, every)) return "--every wants a number";
        } else if (name == "--size") {
            size_t by = value.find('x');
            if (by == value.npos || !readNumber(std::string_view(value).substr(0, by), width) ||
                !readNumber(std::string_view(value).substr(by + 1), height) || width > 8192 || height > 8192)
                return "--size wants something like 1920x1080";
        } else if (name == "--profile")
            profile = value;
        else if (name == "--server")
            server = value;
        else if (name == "--folder")
            folder = value;
        else if (name == "--link")
            link = value;
        else if (name == "--screen")
            screen = value;
        else if (name == "--preview")
            previews.push_back(value);
        else if (name == "--record")
            recordInput = value;
        else if (name == "--replay")
            playInput = value;
        else if (name == "--record-sound")
            recordSound = value;
        else
            return "there is no option " + std::string(name);
    }
    if (!shot.empty() && frames == 0) frames = 90;
    return {};
}

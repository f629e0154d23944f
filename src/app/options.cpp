#include "app/options.hpp"

#include <algorithm>
#include <charconv>
#include <string_view>

#include "engine/net/address.hpp"

namespace {
bool readNumber(std::string_view text, int& number) {
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() && number > 0 && number <= 1'000'000;
}

bool readSize(std::string_view text, int& width, int& height) {
    constexpr int largest = 8192;
    size_t by = text.find('x');
    return by != text.npos && readNumber(text.substr(0, by), width) && readNumber(text.substr(by + 1), height) &&
           width <= largest && height <= largest;
}
}  // namespace

const char* Options::help() {
    return "marigale [options]\n"
           "  --shot FILE.png       draws without a window, writes a picture when the screen stands, and ends\n"
           "  --frames N            ends after so many frames, whatever they show\n"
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
    const std::pair<std::string_view, std::string*> texts[] = {
        {"--shot", &shot},        {"--profile", &profile},    {"--server", &server},
        {"--folder", &folder},    {"--link", &link},          {"--screen", &screen},
        {"--replay", &playInput}, {"--record", &recordInput}, {"--record-sound", &recordSound}};
    for (int i = 1; i < count; ++i) {
        std::string_view name = arguments[i];
        std::string value;
        if (size_t equals = name.find('='); equals != name.npos) {
            value = name.substr(equals + 1);
            name = name.substr(0, equals);
        } else if (i + 1 < count)
            value = arguments[++i];
        if (value.empty()) return std::string(name) + " wants a value";
        auto* text = std::ranges::find(texts, name, &std::pair<std::string_view, std::string*>::first);
        if (text != std::end(texts))
            *text->second = value;
        else if (name == "--preview")
            previews.push_back(value);
        else if (name == "--frames" || name == "--every") {
            if (!readNumber(value, name == "--frames" ? frames : every)) return std::string(name) + " wants a number";
        } else if (name == "--size") {
            if (!readSize(value, width, height)) return "--size wants something like 1920x1080";
        } else
            return "there is no option " + std::string(name);
    }
    if (std::string why = refusal(NetAddress::read(server)); !server.empty() && !why.empty())
        return "--server wants https://…, or an address of this device: " + server + " is " + why;
    return {};
}

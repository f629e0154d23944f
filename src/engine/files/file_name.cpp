#include "engine/files/file_name.hpp"

namespace {
std::string_view last(std::string_view name) {
    return name.substr(name.rfind('/') + 1);  // npos + 1 is 0
}

bool safePart(std::string_view part) {
    if (part.empty() || part.size() > 200 || part == "." || part == "..") return false;
    for (unsigned char c : part)
        if (c < 32 || c == 127 || std::string_view("\\:*?\"<>|").find(static_cast<char>(c)) != std::string_view::npos)
            return false;
    return true;
}
}  // namespace

bool FileName::safe(std::string_view name) {
    if (name.size() > 1000) return false;
    while (true) {
        size_t slash = name.find('/');
        if (!safePart(name.substr(0, slash))) return false;
        if (slash == std::string_view::npos) return true;
        name.remove_prefix(slash + 1);
    }
}

std::string_view FileName::stem(std::string_view name) {
    name = last(name);
    return name.substr(0, name.rfind('.'));
}

std::string_view FileName::type(std::string_view name) {
    name = last(name);
    size_t dot = name.rfind('.');
    return dot == std::string_view::npos ? std::string_view() : name.substr(dot + 1);
}

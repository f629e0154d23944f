#include "engine/files/browser/page_content.hpp"

// See page_content.js.
extern "C" {
bool contentIsAway(const char* name);
bool contentComes(const char* name);
void contentStarts();
}

PageContent::PageContent() : DesktopFolder("/content") {
    contentStarts();
}

bool PageContent::comes(std::string_view name) {
    return contentComes(std::string(name).c_str());
}

std::optional<std::string> PageContent::load(const std::string& name, size_t offset, size_t size) {
    return contentIsAway(name.c_str()) ? std::nullopt : DesktopFolder::load(name, offset, size);
}

std::optional<size_t> PageContent::sizeOf(const std::string& name) {
    return contentIsAway(name.c_str()) ? std::optional<size_t>(0) : DesktopFolder::sizeOf(name);
}

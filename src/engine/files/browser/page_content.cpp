#include "engine/files/browser/page_content.hpp"

// See page_content.js.
extern "C" {
bool contentComes(const char* name);
void contentStarts();
}

PageContent::PageContent() : DesktopFolder("/content") {
    contentStarts();
}

bool PageContent::comes(std::string_view name) {
    return contentComes(std::string(name).c_str());
}

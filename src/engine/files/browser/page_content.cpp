#include "engine/files/browser/page_content.hpp"

extern "C" bool contentComes(const char* name);  // see page_content.js

bool PageContent::comes(std::string_view name) {
    return contentComes(std::string(name).c_str());
}

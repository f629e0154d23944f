#include "base/log/call_stack.hpp"

#include <cstdlib>
#include <memory>

#include "base/text/strings.hpp"

// See call_stack.js: memory to be freed, and its size.
extern "C" char* callStackText(size_t* size);

std::vector<std::string> callStack() {
    size_t size = 0;
    std::unique_ptr<char, void (*)(void*)> text(callStackText(&size), std::free);
    std::vector<std::string> stack;
    for (std::string_view line : Strings::split({text.get(), size}, "\n")) stack.emplace_back(Strings::trim(line));
    return stack;
}

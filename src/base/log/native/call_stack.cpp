#include "base/log/call_stack.hpp"

#include <cxxabi.h>
#include <elf.h>
#include <execinfo.h>
#include <link.h>

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <fstream>
#include <map>
#include <memory>

#include "base/text/strings.hpp"

namespace {
using Section = ElfW(Shdr);
using Function = ElfW(Sym);
using Names = std::map<uintptr_t, std::string>;  // of the functions around these places in the program

uintptr_t startOfProgram() {
    uintptr_t start = 0;
    auto first = [](dl_phdr_info* program, size_t, void* found) {
        *static_cast<uintptr_t*>(found) = program->dlpi_addr;
        return 1;
    };
    dl_iterate_phdr(first, &start);
    return start;
}

// The program's file also names the functions that nobody outside can call.
void findNames(Names& names) {
    std::ifstream program("/proc/self/exe", std::ios::binary);
    auto read = [&program](auto* to, size_t count, size_t from) {
        program.seekg(static_cast<std::streamoff>(from));
        program.read(reinterpret_cast<char*>(to), static_cast<std::streamsize>(count * sizeof(*to)));
        return program.good();
    };
    ElfW(Ehdr) header;
    if (!read(&header, 1, 0)) return;
    std::vector<Section> sections(header.e_shnum);
    if (!read(sections.data(), sections.size(), header.e_shoff)) return;
    auto table = std::ranges::find(sections, ElfW(Word){SHT_SYMTAB}, &Section::sh_type);
    if (table == sections.end()) return;
    std::vector<Function> functions(table->sh_size / sizeof(Function));
    if (!read(functions.data(), functions.size(), table->sh_offset)) return;

    size_t texts = sections[table->sh_link].sh_offset;
    for (const Function& function : functions)
        for (auto at = names.lower_bound(function.st_value);
             at != names.end() && at->first - function.st_value < function.st_size; ++at) {
            program.seekg(static_cast<std::streamoff>(texts + function.st_name));
            std::getline(program, at->second, '\0');
        }
}

// "Shop::(anonymous namespace)::open(int)::{lambda()#1}::operator()() const" is Shop::open::{lambda#1}
std::string withoutTypes(const std::string& name) {
    std::string plain = Strings::replace(Strings::replace(name, "(anonymous namespace)::", ""), "::operator()", "");
    std::string result;
    int depth = 0;
    for (char c : plain) {
        if (c == '(' || c == '<') ++depth;
        if (depth == 0) result += c;
        if (c == ')' || c == '>') depth = std::max(0, depth - 1);
    }
    if (result.ends_with(" const")) result.resize(result.size() - 6);
    return result.substr(result.rfind(' ') + 1);
}

std::string readable(const std::string& symbol) {
    std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(symbol.c_str(), nullptr, nullptr, nullptr),
                                                std::free);
    return name ? withoutTypes(name.get()) : symbol;
}
}  // namespace

std::vector<std::string> callStack() {
    constexpr int deepest = 64;
    void* calls[deepest];
    int depth = backtrace(calls, deepest);
    // Each goes on behind its call, which may already be another function.
    auto placeOf = [start = startOfProgram()](void* call) { return reinterpret_cast<uintptr_t>(call) - start - 1; };
    Names names;
    for (int i = 0; i < depth; ++i) names[placeOf(calls[i])];
    findNames(names);

    std::vector<std::string> stack;
    for (int i = 0; i < depth; ++i)
        if (std::string name = readable(names[placeOf(calls[i])]); !name.empty() && !name.starts_with("std::"))
            stack.push_back(std::move(name));
    return stack;
}

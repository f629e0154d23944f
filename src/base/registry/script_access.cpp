#include "base/registry/script_access.hpp"

#include <algorithm>

namespace {
std::vector<const ScriptAccess*>& accesses() {
    static std::vector<const ScriptAccess*> all;
    return all;
}
}  // namespace

ScriptAccess::ScriptAccess(const ClassInfo& of, std::vector<std::string_view> harmless, std::vector<Variable> variables)
    : _of(of), _harmless(std::move(harmless)), _variables(std::move(variables)) {
    accesses().push_back(this);
}

bool ScriptAccess::isHarmless(const ClassInfo& of, const Method& method) {
    return std::ranges::any_of(accesses(), [&](const ScriptAccess* each) {
        return &each->_of == &of && std::ranges::count(each->_harmless, std::string_view(method.name)) > 0;
    });
}

std::vector<Variable> ScriptAccess::variables(const ClassInfo& of) {
    std::vector<Variable> found;
    for (const ScriptAccess* each : accesses())
        if (&each->_of == &of) found.insert(found.end(), each->_variables.begin(), each->_variables.end());
    return found;
}

#include "base/log/log.hpp"

#include <cstdio>
#include <string>
#include <unordered_set>

#include "base/life/world.hpp"

namespace {
struct State {
    Event<LogKind, std::string_view> onLine;
    std::unordered_set<std::string> missed;
    bool quiet = false;
    bool telling = false;
};
PerWorld<State> state;

const char* label(LogKind kind) {
    switch (kind) {
        case LogKind::Error:
            return "error";
        case LogKind::Assertion:
            return "assertion";
        case LogKind::Warning:
            return "warning";
        case LogKind::Message:
            return "message";
        case LogKind::Exception:
            return "exception";
    }
    return "";
}
}  // namespace

void Log::write(LogKind kind, std::string_view text) {
    World* world = World::currentIfAny();
    if (!world || !state->quiet)
        std::fprintf(stderr, "%s: %.*s\n", label(kind), static_cast<int>(text.size()), text.data());
    if (!world || state->telling) return;
    state->telling = true;
    state->onLine(kind, text);
    state->telling = false;
}

void Log::missing(std::string_view kind, std::string_view name) {
    std::string line = "there is no " + std::string(kind) + " " + std::string(name);
    if (state->missed.insert(line).second) error(line);
}

Event<LogKind, std::string_view>& Log::onLine() {
    return state->onLine;
}
void Log::setQuiet(bool quiet) {
    state->quiet = quiet;
}
void Log::share(World& from, World& to) {
    state.share(from, to);
}

void logCaught(const char* where, const char* what) {
    Log::write(LogKind::Exception, std::string("in ") + where + ": " + what);
}

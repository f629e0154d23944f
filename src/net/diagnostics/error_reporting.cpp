#include "net/diagnostics/error_reporting.hpp"

#include <algorithm>

#include "base/codec/digest.hpp"
#include "base/log/call_stack.hpp"
#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "common/game/session.hpp"
#include "common/settings/config.hpp"
#include "common/settings/settings.hpp"
#include "net/commands/connection.hpp"

namespace {
constexpr int mostReports = 10;
constexpr size_t longestHistory = 10;

struct Reports {
    int errorCount = 0;  // since the screen has changed
    std::string lastError;
    List history;
    ScopedConnection onLine, onContextChange;
};
PerWorld<Reports> reports;

std::string_view nameOf(LogKind kind) {
    constexpr std::string_view names[] = {"Error", "Assert", "Warning", "Log", "Exception"};
    return names[static_cast<size_t>(kind)];
}

// Who has complained, and who had called that one; each on a line of its own.
std::string whereItHappened() {
    constexpr size_t deepest = 16;
    std::vector<std::string> calls = callStack();
    auto complains = [](std::string_view call) {
        constexpr std::string_view ways[] = {"Log::", "Helpers::Log", "logCaught", "ErrorReporting::"};
        return std::ranges::any_of(ways, [call](std::string_view way) { return call.starts_with(way); });
    };
    calls.erase(calls.begin(), std::find_if(calls.rbegin(), calls.rend(), complains).base());
    if (calls.size() > deepest) calls.resize(deepest);
    return Strings::join(calls, "\n");
}

// Addresses of requests say nothing about an error.
void remember(std::string_view line, const Map& data) {
    if (line.find(Config::ApiEndpoint()) != line.npos || data.has("code")) return;
    reports->history.add(line);
    while (reports->history.size() > longestHistory) reports->history.removeAt(0);
}
}  // namespace

void ErrorReporting::Initialize() {
    reports->onLine = Log::onLine().add([](LogKind kind, std::string_view line) { ErrorOccured(line, kind); });
    reports->onContextChange = Game::OnContextChange->add([](Object*, Object*) { reports->errorCount = 0; });
}

void ErrorReporting::ErrorOccured(std::string_view condition, LogKind type, int32_t errorCode,
                                  std::string_view stackTrace, const Map& data) {
    if (type == LogKind::Assertion) return;
    if (type == LogKind::Warning || type == LogKind::Message) return remember(condition, data);

    if (reports->errorCount >= mostReports) return;
    std::string text(condition);
    std::string error = Digest::md5(text + std::string(stackTrace) + std::string(nameOf(type)));
    if (error == reports->lastError || ShouldNotSendCommand(condition)) return;
    ++reports->errorCount;
    reports->lastError = error;

    Map details = data.copy();
    details.set("condition", condition);
    details.set("stackTrace", stackTrace.empty() ? Text(whereItHappened()) : Text(stackTrace));
    details.set("type", nameOf(type));
    ServerBase::ErrorLog("[C] " + text, errorCode, details);
}

bool ErrorReporting::ShouldNotSendCommand(std::string_view condition) {
    if (auto ignored = Helpers::settingList("ignored_errors"))
        for (const Value& part : *ignored)
            if (part.ifText() && condition.find(part.text()) != condition.npos) return true;
    return false;
}

List ErrorReporting::LogHistory() {
    return reports->history.copy();
}

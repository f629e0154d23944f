#include "common/settings/logging.hpp"

#include <unordered_set>

#include "base/life/world.hpp"
#include "base/text/utf8.hpp"
#include "base/time/clock.hpp"
#include "base/value/convert.hpp"
#include "common/base/versions.hpp"
#include "common/game/session.hpp"
#include "common/settings/config.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "net/diagnostics/big_data.hpp"
#include "net/pipeline/server_request.hpp"

namespace {
struct StopWatch {
    double elapsed = 0;  // until it was last stopped
    double startedAt = -1;
    double now() const { return elapsed + (startedAt < 0 ? 0 : Clock::current().realTime() - startedAt); }
};
struct LoggingState {
    std::optional<std::unordered_set<Text>> allowed[4];
    std::unordered_map<Text, StopWatch> watches;
};
PerWorld<LoggingState> logging;

bool mayLog(std::string_view category) {
    User* player = Game::Me();
    if (!player || player->getInt("verbose") != 1) return false;
    return category.empty() || player->getInt("log_" + std::string(category)) != 0;
}

// The names are read once: the list of a kind that is asked for before the tables are there stays empty.
const std::unordered_set<Text>& allowedEvents(Helpers::Log_type type) {
    constexpr const char* names[] = {"QA", "Metrics", "Client", "Spins"};
    auto kind = static_cast<size_t>(type);
    auto& allowed = logging->allowed[kind];
    if (!allowed) {
        allowed.emplace();
        Value lists = Helpers::settingJson("BigData_logs");
        if (const List* list = lists[names[kind]].ifList())
            for (const Value& name : *list) allowed->insert(Convert::text(name));
    }
    return *allowed;
}
}  // namespace

namespace Helpers {
void Log(std::string_view message, std::string_view category) {
    LogFormat(LogKind::Message, message, category);
}
void LogWarning(std::string_view message, std::string_view category) {
    LogFormat(LogKind::Warning, message, category);
}
void LogError(std::string_view message, std::string_view category) {
    (*OnLogError)(message);
    LogFormat(LogKind::Error, message, category);
}

// In pieces, as the logs of phones cut what is longer. A piece that is full is followed by another, if only an empty
// one.
void LogFormat(LogKind kind, std::string_view message, std::string_view category) {
    constexpr size_t longest = 1023;
    if (kind == LogKind::Assertion || !mayLog(category)) return;
    for (bool more = true; more;) {
        std::string_view piece = Utf8::firstUnits(message, longest);
        message.remove_prefix(piece.size());
        more = !message.empty() || Utf8::units(piece) == longest;
        ::Log::write(kind, piece);
    }
}

void BigDataLog(Log_type type, std::string_view eventType, std::string_view suffix, Map data) {
    if (type == Log_type::Modals || Config::HardwarePlatform() == HardwarePlatform::Editor) return;
    if (!allowedEvents(type).contains(Text(eventType))) return;
    data.set("distro", nameOf(Config::HardwarePlatform()));
    data.set("build", Version());
    std::string name(eventType);
    Log(name + " " + std::string(suffix));
    BigData::Log(name + "_" + std::string(suffix), data);
}

void StartStopWatch(std::string_view name) {
    StopWatch& watch = logging->watches[Text(name)];
    if (watch.startedAt < 0) watch.startedAt = Clock::current().realTime();
}
void StopStopWatch(std::string_view name, StopWatchOutput output) {
    auto found = logging->watches.find(Text(name));
    if (found == logging->watches.end()) return;
    found->second = {found->second.now()};
    if (output == StopWatchOutput::Log) DisplayStopWatchStats(name);
}
void DisplayStopWatchStats(std::string_view name) {
    auto found = logging->watches.find(Text(name));
    if (found == logging->watches.end()) return;
    auto milliseconds = static_cast<int64_t>(found->second.now() * 1000);
    Log("StopWatch " + std::string(name) + " Execution Time: " + std::to_string(milliseconds) + " ms");
}

void Dump(const Map& map) {
    for (auto& [key, value] : map) Log(key.string() + " :: " + Convert::text(value).string());
}

void ServerQuickLog(const Text& text) {
    ServerRequest::Send({.data = {{"text", text}},
                         .sendTabulonEvents = false,
                         .process = false,
                         .endpointOverride = Config::ServerAddress() + "/logCapture.php"});
}
}  // namespace Helpers

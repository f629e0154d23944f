#include "tests/journeys/support/journey_server.hpp"

#include <ctime>

#include "base/time/clock.hpp"
#include "base/time/random.hpp"
#include "base/value/json.hpp"
#include "net/wire/post_headers.hpp"
#include "net/wire/signature.hpp"
#include "server/players/prepared_players.hpp"
#include "tests/support/folders.hpp"

namespace {
Question questionOf(const HttpRequest& request) {
    Question question;
    std::string path = request.address.substr(std::string_view(JourneyServer::address).size());
    question.path = path.substr(0, path.find('?'));
    for (const HttpField& field : request.fields) {
        if (field.fileName.empty())
            question.form.fields.set(field.name, field.value);
        else
            question.form.files.push_back({field.name, field.fileName, field.value});
    }
    for (auto& [name, value] : request.headers) {
        if (name == PostHeaders::key) question.key = value;
        if (name == PostHeaders::knownChange) question.knownChange = value;
    }
    return question;
}

bool isBatch(const Map& fields) {
    return fields["c"].text() == "Batch";
}

// The parameters of each command of a post.
List partsOf(const Map& fields) {
    if (isBatch(fields)) return *Json::read(fields["batches"].text()).ifList();
    return fields["c"].text().empty() ? List() : List{Value(fields)};
}
}  // namespace

JourneyServer::JourneyServer(double utc, std::function<void(LogKind, std::string_view)> log) : _packs(packsFolder) {
    World::Enter here(_world);
    Log::setQuiet(true);
    Log::onLine().add(std::move(log));
    Clock::current().useFake(utc);
    Random::current().seed(1);
    PackShelf packs(_packs);
    // The first journey of a program reads the tables for all.
    static DesktopFolder home(sourcesFolder);
    static const Definitions tables(home, packs.versions());
    _game.emplace(tables, "", std::move(packs));
    _game->setAddress(address + std::string_view("http://").size());
}

JourneyServer::~JourneyServer() {
    World::Enter here(_world);
    _game.reset();
}

class JourneyServer::Work {
public:
    explicit Work(JourneyServer& server) : _server(server) {}
    ~Work() { _server._worked += 1000.0 * static_cast<double>(std::clock() - _began) / CLOCKS_PER_SEC; }

private:
    JourneyServer& _server;
    World::Enter _here{_server._world};
    std::clock_t _began = std::clock();
};

void JourneyServer::inside(const std::function<void(PracticeGame&)>& call) {
    Work work(*this);
    call(*_game);
}

void JourneyServer::seed(uint64_t seed) {
    World::Enter here(_world);
    Random::current().seed(seed);
}

void JourneyServer::setTime(double utc) {
    World::Enter here(_world);
    Clock::current().advance(utc - Clock::current().utc());
}

void JourneyServer::beginNewPlayersAs(std::string_view prepared, const Map& rows) {
    World::Enter here(_world);
    _game->beginNewPlayersAs(prepared, {{"rows", rows}});
}

void JourneyServer::refuseNext(const Text& command, int code) {
    _mishaps.push_back({Mishap::Kind::Refusal, command, static_cast<double>(code)});
}
void JourneyServer::loseNextReply(const Text& command, int times) {
    _mishaps.insert(_mishaps.end(), static_cast<size_t>(times), {Mishap::Kind::Loss, command});
}
void JourneyServer::delayNextReply(const Text& command, double seconds) {
    _mishaps.push_back({Mishap::Kind::Delay, command, seconds});
}
void JourneyServer::delayNextPost(const Text& command, double seconds) {
    _mishaps.push_back({Mishap::Kind::LatePost, command, seconds});
}

std::vector<Text> JourneyServer::awaited() const {
    std::vector<Text> names;
    for (const Mishap& mishap : _mishaps) names.push_back(mishap.command);
    return names;
}

std::optional<JourneyServer::Mishap> JourneyServer::takeMishap(Mishap::Kind kind, const Value& command) {
    auto found = std::ranges::find_if(_mishaps, [&](const Mishap& each) {
        return each.kind == kind && (each.command == command.text() || each.command == anyCommand);
    });
    if (found == _mishaps.end()) return {};
    Mishap mishap = *found;
    _mishaps.erase(found);
    return mishap;
}

double JourneyServer::secondsOnItsWay(const HttpRequest& request) {
    for (const Value& part : partsOf(questionOf(request).form.fields))
        if (auto delay = takeMishap(Mishap::Kind::LatePost, part["c"])) return delay->amount;
    return 0;
}

JourneyServer::Delivery JourneyServer::answer(const HttpRequest& request) {
    Work work(*this);
    Question question = questionOf(request);
    List parts = partsOf(question.form.fields);
    Delivery delivery{{}, parts.empty() ? 0 : _delay};
    bool lost = false;
    for (const Value& part : parts) {
        _commands.push_back(part.ifMap()->copy());
        if (takeMishap(Mishap::Kind::Loss, part["c"])) lost = true;
        if (auto delay = takeMishap(Mishap::Kind::Delay, part["c"])) delivery.seconds = delay->amount;
    }
    // What was carried out cannot be refused when it comes again, and what was refused stays so.
    auto refusal = _refusals.find(question.key);
    bool again = _unheard.contains(question.key);
    if (lost) _unheard.insert(question.key);
    Answer answer = refusal != _refusals.end() ? refusal->second
                    : lost || again            ? _game->answer(question)
                                               : answerRefusing(std::move(question), parts);
    if (_onAnswered) _onAnswered(parts);
    delivery.reply = lost ? HttpReply::failed("the reply got lost") : HttpReply{true, answer.status, answer.body};
    return delivery;
}

// In the place of a refused command the server gets one that does nothing, and the game gets the code.
Answer JourneyServer::answerRefusing(Question question, const List& parts) {
    std::vector<std::pair<size_t, int>> refused;
    for (size_t i = 0; i < parts.size(); ++i)
        if (auto refusal = takeMishap(Mishap::Kind::Refusal, parts[i]["c"])) {
            refused.emplace_back(i, static_cast<int>(refusal->amount));
            Map(*parts[i].ifMap()).set("c", "EmptyRequest");
        }
    if (refused.empty()) return _game->answer(question);

    Map& fields = question.form.fields;
    if (isBatch(fields)) fields.set("batches", Json::write(parts));
    fields.set("sig", Signature::make(fields));
    Answer answer = _game->answer(question);
    Value reply = Json::read(answer.body);
    for (auto [index, code] : refused)
        Map(*(isBatch(fields) ? reply["batches"][index] : reply).ifMap()).set("code", code);
    answer.body = Json::write(reply);
    if (!question.key.empty()) _refusals.emplace(question.key, answer);
    return answer;
}

std::vector<std::string> JourneyServer::commands() const {
    std::vector<std::string> names;
    for (const Map& command : _commands) names.emplace_back(command["c"].text());
    return names;
}

std::vector<Map> JourneyServer::commands(std::string_view name) const {
    std::vector<Map> found;
    for (const Map& command : _commands)
        if (command["c"].text() == name) found.push_back(command);
    return found;
}

Value JourneyServer::row(const StoredObjects::Name& object, std::string_view rowSet, std::string_view key) {
    return Json::read(_game->store().objects.row(object, rowSet, key));
}

Map JourneyServer::rows(const StoredObjects::Name& object, std::string_view rowSet) {
    Map found;
    for (const StoredObjects::Row& each : _game->store().objects.load(object))
        if (each.rowSet == rowSet) found.set(each.key, Json::read(each.data));
    return found;
}

void JourneyServer::setRow(const StoredObjects::Name& object, std::string_view rowSet, std::string_view key,
                           const Map& columns) {
    World::Enter here(_world);
    Value stored = row(object, rowSet, key);
    Map changed = PreparedPlayers::overlay(stored.ifMap() ? *stored.ifMap() : Map(), columns);
    _game->store().objects.save(object, {std::string(rowSet), std::string(key), Json::write(changed)});
}

void JourneyServer::setDefinition(std::string_view table, int32_t id, const Map& columns) {
    inside([&](PracticeGame& game) { game.definitions().change(table, std::to_string(id), columns); });
}

void JourneyServer::setSetting(std::string_view name, const Value& value) {
    const Map& settings = _game->definitions().rows("settings");
    auto id = static_cast<int32_t>(1'000'000 + settings.size());
    for (auto& [key, row] : settings)
        if (row["name"].text() == name) id = static_cast<int32_t>(row["id"].integer());
    setDefinition("settings", id, {{"name", name}, {"value", value}});
}

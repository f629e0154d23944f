#include "tests/journeys/support/journey_device.hpp"

#include <cstdio>
#include <cstdlib>

#include "base/life/guard.hpp"
#include "base/time/clock.hpp"
#include "base/time/random.hpp"
#include "boot/sequence/boot_strap.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "engine/files/files.hpp"
#include "engine/files/settings.hpp"
#include "engine/net/websocket.hpp"
#include "engine/platform/profile.hpp"
#include "engine/run/later.hpp"
#include "engine/services/scripted_outside.hpp"
#include "framework/root/game.hpp"
#include "net/pipeline/data_link.hpp"
#include "services/practice/practice_network.hpp"
#include "services/practice/practice_services.hpp"
#include "tests/support/folders.hpp"
#include "tests/support/scripted_http.hpp"

class JourneyDevice::Web : public ScriptedHttp {
public:
    explicit Web(JourneyDevice& device) : _device(device) { online = device._online; }

protected:
    void start(Task task) override {
        if (!online || !task.request.address.starts_with(JourneyServer::address))
            return ScriptedHttp::start(std::move(task));
        if (double way = _device._server.secondsOnItsWay(task.request); way > 0)
            return later([this, task = std::move(task)] { arrive(task); }, way);
        arrive(task);
    }

private:
    void arrive(const Task& task) {
        _device._server.setTime(_device.time());
        JourneyServer::Delivery delivery = _device._server.answer(task.request);
        task.progress->total = 2;
        later([progress = task.progress] { progress->received = 1; }, delivery.seconds / 2);
        later(
            [this, id = task.id, reply = std::move(delivery.reply)]() mutable {
                finish(id, online ? std::move(reply) : HttpReply::failed("offline"));
            },
            delivery.seconds);
    }

    JourneyDevice& _device;
};

// Both ends of a socket.
class JourneyDevice::Socket : public WebSocket {
public:
    explicit Socket(JourneyDevice& device) : _device(device) {}
    ~Socket() override { Socket::close(); }

    void send(std::string bytes) override {
        if (auto end = _end; end && end->open && !end->stalls)
            _device.withServer([&](PracticeGame&) { end->onMessage(bytes); });
    }
    void close() override {
        auto end = std::exchange(_end, {});
        if (!end) return;
        end->close();
        if (end->onClose) _device.withServer([&](PracticeGame&) { end->onClose(); });
    }
    void stall() {
        if (_end) _end->stalls = true;
    }

protected:
    void open(const std::string&, Line line) override {
        if (!_device._online) {
            line.failed("offline");
            return line.closed();
        }
        line.opened();
        _end = std::make_shared<ServerEnd>(line);
        _device.withServer([&](PracticeGame& game) { game.welcome(_end); });
    }

private:
    struct ServerEnd : Peer {
        explicit ServerEnd(Line toGame) : line(std::move(toGame)) {}
        void send(std::string text) override {
            if (!stalls) line.heard(std::move(text));
        }
        void close() override {
            if (std::exchange(open, false)) line.closed();
        }
        Line line;
        bool open = true, stalls = false;
    };
    JourneyDevice& _device;
    std::shared_ptr<ServerEnd> _end;
};

JourneyDevice::JourneyDevice(JourneyServer& server, JourneyStart start,
                             std::function<void(LogKind, std::string_view)> log)
    : _server(server), _start(std::move(start)), _log(std::move(log)) {}

JourneyDevice::~JourneyDevice() {
    kill();
}

void JourneyDevice::launch(double utc, uint64_t seed) {
    _world = std::make_unique<World>();
    World::Enter here(*_world);
    Log::setQuiet(true);
    Log::onLine().add([this](LogKind kind, std::string_view line) {
        if (running()) _log(kind, line);
    });
    Helpers::OnLogError->add([](std::string_view line) { Log::error(line); });
    Clock::current().useFake(utc + _start.clockError, secondsPerFrame);
    Random::current().seed(seed);
    Files::useResources(std::make_unique<DesktopFolder>(builtContentFolder));
    Files::usePersistent(std::make_unique<MemoryFolder>(_persistent));
    Files::useCache(std::make_unique<MemoryFolder>(_cache));
    chooseProfile();

    Http::use(std::make_unique<Web>(*this));
    WebSocket::use([this] {
        auto socket = std::make_shared<Socket>(*this);
        _sockets.push_back(socket);
        return socket;
    });
    Outside::use(std::make_unique<PracticeServices>());
    ScriptedOutside::current()->play(*Files::readJson(Files::resources(), "services/desktop.json").ifMap());
    if (!Settings::current().has("practice_card")) PracticeNetwork::takeCard("31415 19265 35971");
    if (_start.prepare) _start.prepare();

    Config::useServer(JourneyServer::address);
    linkDataToServer();
    Game::start("scenes/Game", BootStrap::start);
}

void JourneyDevice::chooseProfile() const {
    if (!_start.profile.empty()) PlatformProfile::use(_start.profile);
    PlatformProfile& profile = PlatformProfile::current();
    if (const char* size = std::getenv("JOURNEY_SIZE"))
        if (std::sscanf(size, "%fx%f", &profile.width, &profile.height) != 2)
            throw GameError("JOURNEY_SIZE wants something like 1920x1080");

    const char* wanted = _start.language.empty() ? std::getenv("JOURNEY_LANGUAGE") : _start.language.c_str();
    if (!wanted) return;
    const Map names{{"en", "English"}, {"de", "German"}, {"fr", "French"}, {"es", "Spanish"}, {"it", "Italian"}};
    if (!names.has(wanted)) throw GameError(std::string("the game does not speak \"") + wanted + "\"");
    profile.language = names[wanted].text();
}

void JourneyDevice::kill() {
    if (!running()) return;
    _time = time();
    web().online = false;
    std::unique_ptr<World> ending = std::move(_world);
    World::Enter here(*ending);
    _persistent = static_cast<MemoryFolder&>(Files::persistent());
    _cache = static_cast<MemoryFolder&>(Files::cache());
}

double JourneyDevice::time() {
    if (!running()) return _time;
    World::Enter here(*_world);
    return Clock::current().utc() - _start.clockError;
}

void JourneyDevice::catchUp(double utc) {
    if (!running()) return;
    World::Enter here(*_world);
    Clock::current().advance(std::max(0.0, utc - time()));
}

void JourneyDevice::setOnline(bool online) {
    _online = online;
    if (!running()) return;
    web().online = online;
    if (online) return;
    for (const std::weak_ptr<Socket>& each : std::exchange(_sockets, {}))
        if (auto socket = each.lock()) socket->close();
}

void JourneyDevice::stallSocket() {
    for (const std::weak_ptr<Socket>& each : _sockets)
        if (auto socket = each.lock()) socket->stall();
}

ScriptedHttp& JourneyDevice::web() {
    World::Enter here(*_world);
    return static_cast<ScriptedHttp&>(Http::current());  // a test may have put in another one
}

void JourneyDevice::withServer(const std::function<void(PracticeGame&)>& call) {
    if (running()) _server.setTime(time());
    _server.inside(call);
}

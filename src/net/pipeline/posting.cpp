#include "net/pipeline/posting.hpp"

#include "base/codec/percent.hpp"
#include "base/text/utf8.hpp"
#include "base/time/random.hpp"
#include "base/value/convert.hpp"
#include "common/game/deferred.hpp"
#include "common/game/session.hpp"
#include "common/platform/player_switches.hpp"
#include "common/settings/logging.hpp"
#include "data/user/user.hpp"
#include "engine/services/insight/crashes.hpp"
#include "net/pipeline/answered.hpp"
#include "net/pipeline/request_queue.hpp"
#include "net/pipeline/server_request.hpp"
#include "net/pipeline/server_time.hpp"
#include "net/wire/envelope.hpp"
#include "net/wire/post_headers.hpp"
#include "net/wire/secrets.hpp"

namespace {
PerWorld<Random> keyChance;  // not the game's own: a seed that is set again must not bring the same keys

PerWorld<std::vector<std::shared_ptr<Posting>>> notLetIn;

std::string addressForLog(std::string address, const Map& fields) {
    if (User* player = Game::Me(); !player || player->getInt("verbose") != 1) return address;
    constexpr size_t longest = 32765;
    char separator = '?';
    for (auto& [key, value] : fields) {
        (address += std::exchange(separator, '&')) += key.view();
        address += '=';
        if (Secrets::isSecret(key)) continue;
        address += Percent::encode(Secrets::hide(Utf8::firstUnits(Convert::text(value), longest)));
    }
    return address;
}
}  // namespace

std::string Posting::newKey() {
    return std::to_string(ServerTime::Now()) + "-" + std::to_string(keyChance->integer(0, INT64_MAX));
}

const std::string& Posting::key() {
    if (_key.empty()) _key = newKey();
    return _key;
}

void Posting::post(const std::string& address, const Map& fields, const std::vector<HttpField>& files) {
    _rawUrl = addressForLog(address, fields);
    CrashService::setKey("Last Server Command", _rawUrl);
    Helpers::Log(_rawUrl);

    std::vector<HttpField> form;
    for (auto& [key, value] : fields) form.push_back({key.string(), Convert::text(value).string()});
    for (const HttpField& file : files) {
        Helpers::Log("Including " + file.name + " " + std::to_string(file.value.size()) + " bytes.");
        form.push_back(file);
    }

    HttpRequest request = HttpRequest::post(address, std::move(form));
    request.headers = {{PostHeaders::key, key()},
                       {PostHeaders::knownChange, std::to_string(Envelope::knownChange(fields["auth"]))}};

    auto send = [self = shared_from_this(), request = std::move(request)] {
        if (!Http::current().reachable(request.address)) return self->failed();
        Http::current().send(request, [self](const HttpReply& reply) {
            if (!reply.ok()) return self->failed();
            (*OnServerAnswered)();
            self->answered(reply.bytes);
        });
    };
    auto fail = [self = shared_from_this()] { self->failed(); };
    switch (Helpers::ConnectionReliability()) {
        case Config::Reliability::Perfect:
            return send();
        case Config::Reliability::Slow:
            return Game::DelayedCallback(send, 2);
        case Config::Reliability::Spotty:
            if (Random::current().integer(0, 5) == 0) return Game::DelayedCallback(fail, 5);
            return Game::DelayedCallback(send, 2);
        case Config::Reliability::Australia:
            return Game::DelayedCallback(send, Random::current().number(0.35, 0.55));
    }
}

void Posting::failed() {
    Helpers::Log("SOCKLET ERROR!");
    auto retry = once([self = shared_from_this()] { self->run(); });
    switch (_runCount) {
        case 1:
            return Game::WaitOneFrame(retry);
        case 2:
            return Game::DelayedCallback(retry, 1);
        case 3:
            return Game::DelayedCallback(retry, 4);
    }
    leaveToPlayer(retry);
}

void Posting::turnedAway() {
    notLetIn->push_back(shared_from_this());
}

void Posting::repeatTurnedAway() {
    for (const auto& posting : std::exchange(*notLetIn, {})) posting->run();
    RequestQueue::current().goOn();
}

void Posting::leaveToPlayer(const Action& retry) {
    if (ServerRequest::OnSocketError->empty()) return Game::DelayedCallback(retry, 4);
    (*ServerRequest::OnSocketError)(retry);
}

#include "net/pipeline/server_request.hpp"

#include <algorithm>

#include "base/codec/bytes.hpp"
#include "base/life/guard.hpp"
#include "base/text/utf8.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "data/live/authority_server.hpp"
#include "net/diagnostics/big_data.hpp"
#include "net/pipeline/request_queue.hpp"
#include "net/pipeline/unanswered.hpp"
#include "net/wire/envelope.hpp"
#include "net/wire/post_headers.hpp"
#include "net/wire/secrets.hpp"
#include "net/wire/signature.hpp"

namespace {
// While a reply is applied, the data's events are on or off as its request wants.
class DataEvents {
public:
    explicit DataEvents(bool send) { TabulonAuthority::setSendEvents(send); }
    ~DataEvents() { TabulonAuthority::setSendEvents(_before); }
    DataEvents(const DataEvents&) = delete;

private:
    bool _before = TabulonAuthority::sendEvents();
};

PerWorld<std::vector<std::weak_ptr<const ServerRequest>>> asked;  // and not answered yet
PerWorld<const ServerRequest*> late;                              // while the callback of a late reply runs

void addWaiting(Map& fields, const char* key, List& sent, const List& waiting) {
    for (const Value& each : waiting) sent.add(each);
    if (!sent.empty()) fields.set(key, Bytes::toBase64(Json::write(sent)));
}
}  // namespace

// Who plays has sent it, unless it brings the credential of somebody else.
ServerRequest::ServerRequest(Options options)
    : _options(std::move(options)),
      _player(TabulonAuthorityServer::Singleton().userId()),
      _auth(TabulonAuthorityServer::Singleton().credential().auth) {
    _options.data = _options.data.copy();  // the caller may use his again
    _key = _options.key;
    if (_options.data.has("auth")) {
        _player = {};
        _auth = Convert::text(_options.data["auth"]);
    }
    if (_options.batchability != Batchability::AutoDetect) return;
    bool alone = !_options.endpointOverride.empty() || !_options.sendTabulonEvents || !_options.process ||
                 _options.sendBehaviour == SendBehaviour::Immediate || _options.method.empty() || _auth.empty();
    _options.batchability = alone ? Batchability::DoNotBatch : Batchability::Batchable;
}

void ServerRequest::Send(Options options) {
    auto request = std::make_shared<ServerRequest>(std::move(options));
    const std::string& key = request->key();  // made now, however long it waits: who asks in time is not late
    if (request->_options.outlivesGame)
        Unanswered::keep(key, request->credential(), request->method(), request->data());
    if (request->_options.onBeforeProcess || request->_options.onAfterProcess)
        request->_asked = *late && (*late)->_player == request->_player
                              ? (*late)->_asked  // the next step of what he waits for no more
                              : AskedLink::current().ask();
    asked->push_back(request);
    (*OnAskedChange)();
    if (request->_options.sendBehaviour == SendBehaviour::Immediate)
        request->run();
    else
        RequestQueue::current().add(std::move(request));
}

std::shared_ptr<const ServerRequest> ServerRequest::unsent(const Text& method) {
    return std::make_shared<ServerRequest>(Options{.method = method});
}

bool ServerRequest::QueueEmpty() {
    return RequestQueue::current().empty();
}

bool ServerRequest::AllAnswered() {
    return std::ranges::all_of(*asked, [](const auto& each) { return each.expired(); });
}

bool ServerRequest::IsAsked(std::string_view method, const Map& parameters) {
    return std::ranges::any_of(*asked, [&](const auto& each) {
        auto request = each.lock();
        return request && request->asks(method, parameters);
    });
}

bool ServerRequest::asks(std::string_view method, const Map& parameters) const {
    auto isOneOfMine = [&](const Map::Entry& parameter) {
        return Convert::text(_options.data[parameter.key.view()]) == Convert::text(parameter.value);
    };
    return _options.method == method && std::ranges::all_of(parameters, isOneOfMine);
}

int32_t ServerRequest::code() const {
    return Convert::integer32(_parsed["code"]).value_or(0);
}

// It is carried out for whoever sent it, even if another one plays before its turn comes.
Text ServerRequest::credential() const {
    const TabulonAuthorityServer& server = TabulonAuthorityServer::Singleton();
    bool renewed = !_player.empty() && _player == server.userId();
    return _auth.empty() || renewed ? server.credential().auth : _auth;
}

bool ServerRequest::mayTravelWith(const ServerRequest& other) const {
    if (_options.outlivesGame && other._options.outlivesGame) return false;  // a post has one key to be asked again by
    // The server carries out all of a post as of one moment, that of its key: what was asked before midnight does not
    // go with the rest, nor does what has only fallen due since the one that gives the key.
    constexpr int64_t secondsOfDay = 86400;
    int64_t unit = _options.outlivesGame || other._options.outlivesGame ? 1 : secondsOfDay;
    auto moment = [unit](const ServerRequest& request) {
        return PostHeaders::askedAt(request._key).value_or(0) / unit;
    };
    return batchable() && other.batchable() && credential() == other.credential() && moment(*this) == moment(other);
}

void ServerRequest::run() {
    ++_runCount;
    writeEnvelope();
    post(_options.endpointOverride.empty() ? Config::ApiEndpoint() : _options.endpointOverride, _options.data,
         _options.fileUploads);
}

void ServerRequest::writeEnvelope() {
    Map& fields = _options.data;
    Envelope::write(fields, _options.method, _options.isEditor ? Helpers::UserConfig("editorAuth") : credential());
    if (_options.batchability != Batchability::DoNotBatch) {
        addWaiting(fields, "_bd", _events, BigData::PopEvents());
        addWaiting(fields, "_stats", _stats, StatsLog::PopEvents());
    }
    fields.set("sig", Signature::make(fields));
}

void ServerRequest::answered(const std::string& reply) {
    _raw = reply;
    std::optional<Value> opened = Envelope::open(reply, _options.method, _options.data);
    if (!opened) {
        if (_options.sendBehaviour != SendBehaviour::Immediate) RequestQueue::current().stop();
        return turnedAway();
    }

    _parsed = std::move(*opened);
    if (_options.process && !_parsed.none()) {
        DataEvents events(_options.sendTabulonEvents);
        call(_options.onBeforeProcess);
        Envelope::apply(_parsed, _options.method, _options.data["auth"]);
    }
    finish();
    if (_options.sendBehaviour == SendBehaviour::InQueue) RequestQueue::current().release();
}

void ServerRequest::finish() {
    if (_options.outlivesGame) Unanswered::forget(key());
    std::erase_if(*asked, [&](const auto& each) { return each.expired() || each.lock().get() == this; });
    (*OnAskedChange)();
    call(_options.onAfterProcess);
}

void ServerRequest::call(Callback& kept) const {
    Callback callback = std::exchange(kept, {});
    if (!callback) return;
    auto outer = std::exchange(*late, _asked && _asked->hasGoneOn() ? this : nullptr);
    guard("reply", [&] { callback(*this); });
    *late = outer;
}

bool ServerRequest::PutOff(const Action& open) {
    if (*late) (*late)->_asked->whenFree(open);
    return *late != nullptr;
}

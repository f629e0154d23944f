/*
 * Numbers the requests, checks their addresses and keeps their continuations, whichever backend
 * moves the bytes. send() files a state under a new id and either starts the backend or finishes
 * with a refusal. finish() posts the reply to the inbox, and that letter finds the id in Calls and
 * runs the continuation. Calls owns the states while an HttpCall only watches one, so erasing the
 * entry is what ends a call.
 */
#include "engine/net/http.hpp"

#include <unordered_map>

#include "base/life/world.hpp"
#include "engine/net/address.hpp"
#include "engine/run/inbox.hpp"

struct HttpCall::State {
    Http* http;  // outlives every state
    int id;
    Http::Done done;
    std::shared_ptr<Http::Progress> progress;
};

// The continuations stay on the game's thread. Letters of a backend only know the number of theirs.
struct Http::Calls {
    int last = 0;
    std::unordered_map<int, std::shared_ptr<HttpCall::State>> running;

    void end(int id, const HttpReply& reply) {
        auto found = running.find(id);
        if (found == running.end()) return;
        // Taken out before the continuation runs, since that may send or abandon requests and so
        // change the map.
        auto call = std::move(found->second);
        running.erase(found);
        if (call->done) call->done(reply);
    }
};

namespace {
class NoHttp : public Http {
public:
    bool reachable(std::string_view) override { return false; }

protected:
    void start(Task task) override { finish(task.id, HttpReply::failed("there is no network")); }
    void stop(int) override {}
};

struct Holder {
    std::unique_ptr<Http> http = std::make_unique<NoHttp>();
};
PerWorld<Holder> holder;

double shareOf(int64_t received, int64_t total) {
    // More may come than was announced: 50 of 200 is 0.25, but 300 of 200 stays at 1.
    return total > 0 ? std::min(1.0, static_cast<double>(received) / static_cast<double>(total)) : 0;
}
}  // namespace

Http& Http::current() {
    return *holder->http;
}
void Http::use(std::unique_ptr<Http> http) {
    holder->http = std::move(http);
}

Http::Http() : _calls(std::make_shared<Calls>()), _inbox(Inbox::current()) {}
Http::~Http() = default;

HttpCall Http::send(HttpRequest request, Done done) {
    int id = ++_calls->last;
    auto progress = std::make_shared<Progress>();
    auto state = std::make_shared<HttpCall::State>(HttpCall::State{this, id, std::move(done), progress});
    HttpCall call;
    call._state = state;
    _calls->running[id] = std::move(state);

    std::string refused = refusal(NetAddress::read(request.address));
    if (refused.empty())
        start({id, std::move(request), std::move(progress)});
    else
        finish(id, HttpReply::failed(refused));
    return call;
}

double Http::progress() const {
    int64_t received = 0, total = 0;
    for (auto& [id, call] : _calls->running) {
        // A request of unknown size is left out altogether. With 50 of 100 and 70 of an unknown
        // size the share is 0.5; counting the 70 would make it 1.
        if (call->progress->total <= 0) continue;
        received += call->progress->received;
        total += call->progress->total;
    }
    return shareOf(received, total);
}

void Http::finish(int id, HttpReply reply) {
    // The letter holds the calls weakly, so one that is opened after the backend has gone does
    // nothing.
    _inbox->post([calls = std::weak_ptr(_calls), id, reply = std::move(reply)] {
        if (auto here = calls.lock()) here->end(id, reply);
    });
}

bool HttpCall::running() const {
    return !_state.expired();
}

double HttpCall::progress() const {
    auto state = _state.lock();
    return state ? shareOf(state->progress->received, state->progress->total) : 0;
}

void HttpCall::abandon() {
    auto state = _state.lock();
    if (!state) return;
    // With the entry gone, a reply that is already in the inbox finds nobody to call.
    state->http->_calls->running.erase(state->id);
    state->http->stop(state->id);
}

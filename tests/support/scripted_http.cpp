/*
 * Answers requests from a list of rules instead of a real network. start() records each request,
 * takes the first rule whose part occurs in the address, and hands the reply over later on the
 * world's clock.
 */
#include "tests/support/scripted_http.hpp"

#include <algorithm>

#include "engine/files/whole_file.hpp"
#include "engine/run/later.hpp"

ScriptedHttp& ScriptedHttp::install() {
    auto made = std::make_unique<ScriptedHttp>();
    // The reference stays good after the move, since only the pointer changes hands.
    auto& http = *made;
    Http::use(std::move(made));
    return http;
}

void ScriptedHttp::answer(std::string part, Rule rule, double seconds) {
    // Goes to the front, because start() takes the first match.
    _entries.insert(_entries.begin(), {std::move(part), std::move(rule), seconds});
}

void ScriptedHttp::answer(std::string part, std::string bytes, double seconds) {
    answer(std::move(part), [bytes = std::move(bytes)](auto&) { return HttpReply{true, 200, bytes}; }, seconds);
}

void ScriptedHttp::hang(std::string part) {
    // The empty rule must never be called. The huge delay sees to that, as start() calls a rule
    // only within the request's patience.
    answer(std::move(part), Rule(), 1e9);
}

void ScriptedHttp::start(Task task) {
    requests.push_back(task.request);
    if (!online) return finish(task.id, HttpReply::failed("offline"));
    auto entry = std::find_if(_entries.begin(), _entries.end(), [&](const Entry& each) {
        return task.request.address.find(each.part) != std::string::npos;
    });
    HttpReply reply{true, 404};
    double seconds = 0;
    if (entry != _entries.end()) {
        double patience = task.request.silence;
        if (task.request.timeout > 0) patience = std::min(patience, task.request.timeout);
        // With a silence of 30, a timeout of 10 and an answer due after 20, the request fails
        // after 10 seconds.
        seconds = std::min(entry->seconds, patience);
        reply = entry->seconds > patience ? HttpReply::failed("the server went silent") : entry->rule(task.request);
    }
    if (reply.ok() && !task.request.saveTo.empty()) {
        WholeFile file(task.request.saveTo);
        // The bytes go to the file and the reply is left without them.
        file.write(std::exchange(reply.bytes, {}));
        file.finish();
    }
    later(
        [this, alive = std::weak_ptr(_alive), id = task.id, reply = std::move(reply)] {
            // The network may be gone before the delay ends; then this must not be touched.
            if (!alive.expired()) finish(id, reply);
        },
        seconds);
}

#pragma once

#include <chrono>
#include <thread>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "engine/net/native/native.hpp"
#include "engine/run/inbox.hpp"

// A world with the real network, and frames that run until something has happened.
struct NetworkWorld {
    World world;
    World::Enter here{world};

    NetworkWorld() {
        Log::setQuiet(true);
        Http::use(makeNativeHttp());
        WebSocket::use(makeNativeWebSockets());
    }

    template <class Test>
    static bool until(Test test, double seconds = 60) {
        auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
        while (!test()) {
            if (std::chrono::steady_clock::now() > end) return false;
            Inbox::current()->deliver();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return true;
    }

    static HttpReply send(HttpRequest request) {
        HttpReply reply;
        int answers = 0;
        Http::current().send(std::move(request), [&](const HttpReply& r) {
            reply = r;
            ++answers;
        });
        if (answers) return HttpReply::failed("answered inside the call");
        return until([&] { return answers > 0; }) ? reply : HttpReply::failed("no answer at all");
    }
};

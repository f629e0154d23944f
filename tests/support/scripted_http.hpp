#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/net/http.hpp"

// A network for tests, on the world's clock: answers by rule, late, or never.
class ScriptedHttp : public Http {
public:
    using Rule = std::function<HttpReply(const HttpRequest&)>;

    // Puts one in place of the world's network.
    static ScriptedHttp& install();

    // For addresses that contain the part; later rules go first. What no rule knows is 404.
    void answer(std::string part, Rule rule, double seconds = 0);
    void answer(std::string part, std::string bytes, double seconds = 0);
    void hang(std::string part);  // until the request's own patience ends

    bool reachable(std::string_view) override { return online; }
    bool online = true;  // when false, every request fails
    std::vector<HttpRequest> requests;

protected:
    void start(Task task) override;
    void stop(int) override {}

private:
    struct Entry {
        std::string part;
        Rule rule;
        double seconds;
    };
    std::vector<Entry> _entries;
    std::shared_ptr<bool> _alive = std::make_shared<bool>(true);
};

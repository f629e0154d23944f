#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/life/event.hpp"
#include "base/value/value.hpp"
#include "engine/net/http.hpp"

// Something that is posted to the server until it is answered. An attempt fails when there is no network, no answer in
// time, or an error in place of one. The next follows in the next frame, then after one second, then after four; from
// there on the player decides.
class Posting : public std::enable_shared_from_this<Posting> {
public:
    virtual ~Posting() = default;

    int runCount() const { return _runCount; }  // attempts so far
    // The address of the last attempt; for developers who asked for it, with the fields, but without secrets.
    const std::string& rawUrl() const { return _rawUrl; }

    // He decides when to try again. Where nobody asks him, the game does so after some seconds.
    static void leaveToPlayer(const Action& retry);
    // Posts again what the server has not let in, when a ban is over.
    static void repeatTurnedAway();

    static std::string newKey();  // by which the server knows a post again; it begins with this second

protected:
    virtual void run() = 0;  // makes one attempt
    virtual void answered(const std::string& reply) = 0;

    void post(const std::string& address, const Map& fields, const std::vector<HttpField>& files = {});
    void failed();
    void turnedAway();

    const std::string& key();  // the same over all attempts, made when it is first asked for

    int _runCount = 0;
    std::string _key;

private:
    std::string _rawUrl;
};

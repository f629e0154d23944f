#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct CommandCall;

// The seconds after `from`, up to and with `until`.
struct Elapsed {
    int64_t from, until;

    bool holds(int64_t moment) const { return from < moment && moment <= until; }
    // How often something fell due that comes every so many seconds, counted from `first`: times(86400) are midnights.
    int64_t times(int64_t every, int64_t first = 0) const;
    // No more than the last three days: as far as the regulars catch up.
    Elapsed lately() const;
};

// What time brings a player. Nothing runs in the background: before the commands of a post, each feature is given the
// time since it was last asked about this player, every second exactly once; the first time, none has passed. After
// the server's clock was set back it goes on from there.
//     const Settling letters("letters", [](CommandCall& call, Elapsed time) { … time.lately().times(86400) … });
// It is stored whatever becomes of the commands. One that throws is undone, and gets the same time again with the next.
class Settling {
public:
    using Body = void (*)(CommandCall& call, Elapsed time);
    Settling(std::string name, Body body);  // players' stamps are kept under the name

    // By name.
    static const std::vector<Settling>& all();
    static void run(CommandCall& call, const std::vector<Settling>& settlings);

private:
    std::string _name;
    Body _body;
};

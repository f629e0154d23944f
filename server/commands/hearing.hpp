#pragma once

#include <vector>

struct CommandCall;

// Lets a feature hear what happens in the commands of another, which need not know of it. What happens is a plain
// struct in a header of the feature that announces it:
//     announce(call, RoundOver{.bingos = 3});
//     const Hearing<RoundOver> countBingos([](CommandCall& call, const RoundOver& round) { … });
// Those who hear are part of the command, and are undone with it. None may count on coming before another.
template <class Happening>
class Hearing {
public:
    using Body = void (*)(CommandCall& call, const Happening& what);
    explicit Hearing(Body body) { all().push_back(body); }

private:
    template <class Any>
    friend void announce(CommandCall& call, const Any& what);

    static std::vector<Body>& all() {
        static std::vector<Body> bodies;
        return bodies;
    }
};

template <class Happening>
void announce(CommandCall& call, const Happening& what) {
    for (auto body : Hearing<Happening>::all()) body(call, what);
}

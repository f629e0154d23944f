#include "tests/journeys/monkey/monkey_journey.hpp"

// MONKEY_SEED, MONKEY_HOURS, of game time, and MONKEY_MISHAPS, times as many as usual, make long runs.
namespace {
double wanted(const char* name, double usually) {
    const char* text = std::getenv(name);
    return text ? std::atof(text) : usually;
}

struct Players : MonkeyJourney, testing::WithParamInterface<const char*> {};
}  // namespace

TEST_P(Players, FindNoFault) {
    constexpr double briefly = 0.05;
    bool newcomer = GetParam() == std::string("newcomer");
    JourneyStart start{.player = newcomer ? "new" : GetParam(), .firstPlay = newcomer};
    double hours = wanted("MONKEY_HOURS", 0);
    play(start, static_cast<uint64_t>(wanted("MONKEY_SEED", 1)), (hours > 0 ? hours : briefly) * hour,
         wanted("MONKEY_MISHAPS", 1));
    if (hours > 0)
        for (const std::string& key : reached().missing()) std::printf("never seen: %s\n", key.c_str());
}
INSTANTIATE_TEST_SUITE_P(Monkey, Players, testing::Values("newcomer", "new", "settled", "rich", "broke", "dev"),
                         [](auto& each) { return std::string(each.param); });

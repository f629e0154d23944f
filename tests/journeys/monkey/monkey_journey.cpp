#include "tests/journeys/monkey/monkey_journey.hpp"

#include "base/time/clock.hpp"
#include "bingo/flow/bingo_ender.hpp"
#include "common/game/session.hpp"
#include "features/clubs/calling/shared_club_card_area.hpp"
#include "tests/journeys/monkey/left_over.hpp"

void MonkeyJourney::play(JourneyStart start, uint64_t seed, double seconds, double mishaps) {
    _seed = seed;
    _mishaps = mishaps;
    _chance.seed(seed);
    server.seed(seed);
    start.popUps = start.unlocks = true;
    start.waits = false;
    begin(std::move(start));
    playOnAnyPhone();
    while (_played < seconds) {
        double before = Clock::current().gameTime();
        act();
        _played += std::max(0.0, Clock::current().gameTime() - before);
        judge();
    }
    server.forgetMishaps();
}

bool MonkeyJourney::tellsOfRefusal(std::string_view line) const {
    bool playedOnWithAPowerUp = !isFair() && line.ends_with("says more than the round could bring");
    bool givesWhatIsGone = line.find("You have ") != line.npos && line.ends_with(" items");  // others took it meanwhile
    return playedOnWithAPowerUp || givesWhatIsGone || line.ends_with(std::to_string(refusal)) ||
           line.ends_with(Game::sessionExpired() ? "Code: 0" : "Server Error Code: 0");
}

MonkeyJourney::Place MonkeyJourney::place() {
    auto* ender = Context::Get<BingoEnder>();
    return {Game::Context(), dialog(), ender ? ender->ballsCalled() : 0, bookAwaitsTap()};
}

double MonkeyJourney::knownWell() {
    constexpr double most = 30, usual = 10;
    double visits = _visits[std::string(dialog()->object().name())];
    return most * visits / (visits + usual);
}

void MonkeyJourney::judge() {
    constexpr double patience = minute, betweenRests = 20;
    for (const std::string& line : takeErrors())
        if (!tellsOfRefusal(line)) report(line);
    for (const char* apology : {"game_error", "mission_claim_fail"})
        if (isFair() && !Game::sessionExpired() && dialog() && shows(apology))
            report(std::string("an apology without need: ") + apology);
    if (Game::sessionExpired() && !shows("session_expired")) restartAndStay();  // by the message's button
    _reached.look();
    bool online = _onlineAgain <= _played;
    if (online) restoreConnection();
    Place now = place();
    if (now != _place || !online) {
        if (now != _place) _doors.enterNewPlace();
        if (now.dialog && now.dialog != _place.dialog) ++_visits[std::string(now.dialog->object().name())];
        _place = now;
        _moved = _played;
    }
    if (_played > _moved + patience) {
        report("stranded: for a minute nothing led on");
        restartAndStay();
        _moved = _played;
    }
    if (_quickAgain <= _played) server.setDelay(0);
    if (online && _quickAgain <= _played && _played > _rested + betweenRests) judgeAtRest();
}

// One thing often begins as another ends: a fault is what stays for longer than any of them takes.
void MonkeyJourney::judgeAtRest() {
    constexpr double longestMotion = 30;  // a restored book becomes bright, and the next one casts off its chains
    _rested = _played;
    SharedClubCardArea::StopAutoCall();  // else balls fly as long as he has any
    std::vector<std::string> staying;
    auto passed = [&] {
        std::vector<std::string> now = faultsAtRest();
        std::erase_if(staying, [&](const std::string& fault) { return std::ranges::count(now, fault) == 0; });
        return staying.empty();
    };
    for (int things = 0; things < 4 && staying.empty(); ++things) {
        staying = faultsAtRest();
        if (robot.waitFor(passed, longestMotion) && faultsAtRest().empty()) return;
    }
    for (const std::string& fault : staying) report(fault);
}

std::vector<std::string> MonkeyJourney::faultsAtRest() {
    std::vector<std::string> all = faults();
    std::ranges::move(faultsOfLeftOvers(), std::back_inserter(all));
    return all;
}

void MonkeyJourney::report(const std::string& fault) {
    if (!_known.insert(fault).second) return;
    std::string text = "seed " + std::to_string(_seed) + ", after " + std::to_string(std::llround(_played)) +
                       " seconds of play: " + fault;
    std::string folder = picturesFolder() ? picturesFolder() : testing::TempDir();
    text += "\npicture: " + savePicture("fault", folder.c_str()) + "\nlast steps:";
    for (const std::string& step : _steps) text += "\n    " + step;
    ADD_FAILURE() << text;
}

void MonkeyJourney::note(const std::string& step) {
    constexpr size_t remembered = 25;
    _steps.push_back(std::to_string(std::llround(_played)) + " s: " + step);
    if (_steps.size() > remembered) _steps.pop_front();
    if (std::getenv("JOURNEY_LOG")) std::puts(_steps.back().c_str());
}

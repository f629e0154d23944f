// The game under somebody's hand: it does what he says, one act after the other, and leaves a picture after each. In
// between the clock stands still, so that he may look for as long as he likes. tools/hand/play.sh starts it and hands
// over what he says.
#include <cstdlib>
#include <ctime>
#include <fstream>
#include <iomanip>
#include <sstream>

#include "base/time/clock.hpp"
#include "bingo/card/bingo_card_cell.hpp"
#include "bingo/room/bingo_information.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/platform/profile.hpp"
#include "framework/screens/context.hpp"
#include "tests/journeys/daily/daily_player.hpp"
#include "tests/journeys/support/offscreen.hpp"

namespace {
std::string given(const char* name, const char* otherwise = "") {
    const char* value = std::getenv(name);
    return value ? value : otherwise;
}
}  // namespace

class Hand : public DailyPlayer {
protected:
    struct Act {
        std::string name, words;
        std::function<void()> happens;
    };
    const std::vector<Act> acts{
        {"tap", "X Y [SECONDS]", [this] { robot.tapAt(place()), wait(number(1)); }},
        {"drag", "X Y TO_X TO_Y", [this] { drag(); }},
        {"wait", "SECONDS", [this] { wait(number(1)); }},
        {"film", "SECONDS PICTURES", [this] { film(); }},
        {"daubs", "on|off", [this] { _daubs = rest() != "off"; }},
        {"type", "TEXT", [this] { write(rest()); }},
        {"back", "", [this] { back(), wait(1); }},
        {"leave", "HOURS", [this] { pass(number(1) * hour), wait(1); }},
        {"restart", "HOURS", [this] { restartAndStay(number(0) * hour), wait(3); }},
    };

    // Somebody who has played for days, on the next evening; or one of the prepared players, or a newcomer.
    void arrive() {
        std::string days = given("HAND_DAYS", "0"), player = given("HAND_PLAYER");
        if (days != "0") {
            beginFor(careful, std::stoull(given("HAND_SEED", "5")));
            for (int left = std::stoi(days); left > 0; --left) playDay();
            double evening = (std::floor(now() / day) + 1) * day + 19 * hour;
            restartAndStay(evening - now());
        } else if (!player.empty()) {
            begin({.player = player, .popUps = true, .unlocks = true, .waits = false});
        } else {
            begin({.popUps = true, .unlocks = true, .firstPlay = true, .waits = false});
        }
        Clock::current().setSecondsPerFrame(JourneyDevice::secondsPerFrame);
    }

    // Which picture shows what came of it, and when that was; before it, what went wrong.
    std::string answer(const std::string& line) {
        _line = std::istringstream(line);
        _answer.str("");
        std::string name;
        _line >> name;
        if (auto act = std::ranges::find(acts, name, &Act::name); act != acts.end())
            act->happens();
        else
            for (const Act& each : acts) _answer << each.name << " " << each.words << "\n";
        for (const std::string& error : takeErrors()) _answer << error << "\n";
        auto time = static_cast<std::time_t>(now());
        _answer << savePicture(name) << std::put_time(std::gmtime(&time), "  %a %d %b %H:%M:%S UTC\n");
        return _answer.str();
    }

private:
    double number(double otherwise) {
        double given = 0;
        return _line >> given ? given : otherwise;
    }
    std::string rest() {
        std::string text;
        std::getline(_line >> std::ws, text);
        return text;
    }
    // Pictures count from above.
    Vec2 place() {
        auto x = static_cast<float>(number(0)), y = static_cast<float>(number(0));
        return {x, PlatformProfile::current().height - y};
    }

    void wait(double seconds) {
        constexpr double glance = 0.5;
        for (double end = now() + seconds; now() < end; robot.run(std::min(glance, end - now())))
            if (_daubs) daub();
    }
    // Not with the finger, which is his.
    static void daub() {
        if (auto* round = Context::Get<BingoInformation>())
            for (BingoCardCell* cell : round->missedCells()) cell->requestDaub(BingoCardCell::Reason::Called);
    }
    void drag() {
        Vec2 from = place();
        robot.dragFrom(from, place() - from);
        wait(1);
    }
    void write(const std::string& text) {
        robot.press(Key::SelectAll);
        robot.type(text);
        wait(0.5);
    }
    void film() {
        double seconds = number(2), pictures = number(4);
        auto screen = openOffscreen();        // the frames in between are drawn too, since the screen changes softly
        for (int i = 1; i < pictures; ++i) {  // the last one follows each act
            _answer << savePicture("film") << "\n";
            wait(seconds / (pictures - 1));
        }
    }

    std::istringstream _line;
    std::ostringstream _answer;
    bool _daubs = false;
};

TEST_F(Hand, Plays) {
    std::string folder = given("JOURNEY_PICTURES"), line = "wait 3";
    arrive();
    do DesktopFolder(folder).write("answer", answer(line));
    while (std::getline(std::ifstream(folder + "/act"), line) && line != "quit");
}

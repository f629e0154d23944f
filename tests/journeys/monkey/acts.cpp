#include <array>

#include "base/time/clock.hpp"
#include "base/value/convert.hpp"
#include "bingo/flow/bingo_state.hpp"
#include "bingo/room/bingo_information.hpp"
#include "common/game/screens.hpp"
#include "engine/input/reach.hpp"
#include "engine/platform/profile.hpp"
#include "engine/run/app_events.hpp"
#include "engine/scene/scene.hpp"
#include "engine/ui/input_field.hpp"
#include "features/clubs/hub/modal_club_view.hpp"
#include "features/store/shop/modal_progression_shop.hpp"
#include "features/store/shop/open_shop.hpp"
#include "features/tutorial/guides/tapigator.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "net/realtime/frames.hpp"
#include "room/offers/modal_additional_daubs.hpp"
#include "tests/journeys/monkey/monkey_journey.hpp"

using Zolvane::Tutorial::Tapigator;
using Zolvane::Tutorial::Tutorial;

void MonkeyJourney::act() {
    constexpr double longEnough = 30;  // without anything new: then it does as it is told
    const PlatformProfile& screen = PlatformProfile::current();
    Object* target = Tapigator::CurrentTarget();
    Rect seen = target ? target->worldRect().common({0, 0, screen.width, screen.height}) : Rect();
    bool doesAsTold = _played > _moved + longEnough;
    if (!seen.empty() && (_chance.percent(20) || doesAsTold)) {
        note("tap where the hand points, " + target->path());
        return robot.tapAt(seen.centre());
    }
    if ((_chance.percent(5) || doesAsTold) && takeHelp()) return note("tap where help points");
    constexpr double betweenLuck = 20;
    struct Act {
        double weight;
        void (MonkeyJourney::*does)();
    };
    const std::array acts{
        Act{600, &MonkeyJourney::tapADoor},
        Act{40, &MonkeyJourney::tapTwice},
        Act{10, &MonkeyJourney::tapTogether},
        Act{30, &MonkeyJourney::tapAnywhere},
        Act{60, &MonkeyJourney::dragAnywhere},
        Act{40, &MonkeyJourney::typeSomething},
        Act{40, &MonkeyJourney::goBack},
        Act{40, &MonkeyJourney::doNothing},
        Act{4 * _mishaps, &MonkeyJourney::leaveForAWhile},
        Act{2 * _mishaps, &MonkeyJourney::dieAndComeBack},
        Act{0.5 * _mishaps, &MonkeyJourney::playElsewhere},
        Act{3 * _mishaps, &MonkeyJourney::loseTheConnection},
        Act{15 * _mishaps, &MonkeyJourney::haveATroubledPost},
        Act{3 * _mishaps, &MonkeyJourney::haveASlowLine},
        Act{_quickAgain > _played ? 150.0 : 15.0, &MonkeyJourney::doItAgain},
        Act{8, &MonkeyJourney::comeByALink},
        Act{4, &MonkeyJourney::openFromAnywhere},
        Act{8, &MonkeyJourney::hearFromAFriend},
        Act{4, &MonkeyJourney::goHome},
    };
    if (_played > _lucky + betweenLuck && isFree()) return beLucky();
    auto* round = Context::Get<BingoState>();
    if (round && round->playing() && !dialog()) {
        if (_chance.percent(2)) return openAShop();
        if (_chance.percent(95)) return daub();  // else none would be finished
    }
    double all = 0;
    for (const Act& each : acts) all += each.weight;
    double left = _chance.number(0, all);
    size_t chosen = 0;
    while (chosen + 1 < acts.size() && (left -= acts[chosen].weight) >= 0) ++chosen;
    (this->*acts[chosen].does)();
}

void MonkeyJourney::tapADoor() {
    constexpr double boredom = 10;
    if (_played > _moved + boredom && _chance.percent(20)) return goBack();
    if (dialog() && _chance.percent(knownWell())) return goBack();
    auto door = _doors.choose(_chance);
    if (!door) return doNothing();
    note("tap " + door->name);
    robot.tapAt(door->point);
    constexpr size_t remembered = 4;
    _tapped.push_back(*door);
    if (_tapped.size() > remembered) _tapped.pop_front();
    run(_chance.number(0, 0.8));
}

void MonkeyJourney::tapTwice() {
    auto door = _doors.choose(_chance);
    if (!door) return;
    note("double tap " + door->name);
    robot.tapAt(door->point);
    robot.tapAt(door->point);
}

void MonkeyJourney::tapTogether() {
    auto one = _doors.choose(_chance), other = _doors.choose(_chance);
    if (!one || !other) return;
    note("tap with two fingers " + one->name + " and " + other->name);
    robot.tapTogether(one->point, other->point);
}

void MonkeyJourney::tapAnywhere() {
    Vec2 point = anyPoint();
    note("tap at " + std::to_string(point.x) + ", " + std::to_string(point.y));
    robot.tapAt(point);
}

void MonkeyJourney::dragAnywhere() {
    Vec2 from = anyPoint(), to = anyPoint();
    note("drag from " + std::to_string(from.x) + ", " + std::to_string(from.y));
    robot.dragFrom(from, to - from, _chance.number(0.1, 0.6));
}

void MonkeyJourney::typeSomething() {
    static constexpr std::array texts{"Marigold", "hello there", "7",
                                      "-1",       "<b>%s\\n",    "'; --",
                                      "ok",       "🦉🕯️ é ß",    "0123456789012345678901234567890123456789"};
    if (!InputField::current()) return;
    std::string text = texts[static_cast<size_t>(_chance.integer(0, texts.size()))];
    note("type " + text);
    robot.type(text);
    if (_chance.percent(50)) robot.press(Key::Enter);
}

void MonkeyJourney::goBack() {
    note("back");
    back();
    run(_chance.number(0, 0.5));
}

void MonkeyJourney::daub() {
    note("daub");
    for (BingoCardCell* cell : Context::Get<BingoInformation>()->missedCells())
        if (_chance.percent(90)) tapCell(*cell);
    run(_chance.number(0, 2));
}

// In the middle of a round.
void MonkeyJourney::openAShop() {
    Object* plus = Scene::current().find("glasses/plus");
    if (!plus || !plus->active()) return;
    note("open the shop behind the glasses");
    robot.tapAt(plus->worldPosition());
    run(_chance.number(0, 2));
}

void MonkeyJourney::doNothing() {
    note("wait");
    run(_chance.number(0, 4));
}

void MonkeyJourney::leaveForAWhile() {
    double away = anyAbsence();
    note("in the background for " + std::to_string(away) + " seconds");
    pass(away);
}

void MonkeyJourney::dieAndComeBack() {
    double away = anyAbsence();
    note("killed, and started again after " + std::to_string(away) + " seconds");
    restartAndStay(away);
    playOnAnyPhone();
}

// A quick one, a slow one or one that can hardly follow.
void MonkeyJourney::playOnAnyPhone() {
    static constexpr std::array framesASecond{30, 15, 10};
    Clock::current().setSecondsPerFrame(1.0 / framesASecond[static_cast<size_t>(_chance.integer(0, 3))]);
}

void MonkeyJourney::loseTheConnection() {
    double length = _chance.number(0, 20);
    note("offline for " + std::to_string(length) + " seconds");
    cutConnection();
    _onlineAgain = _played + length;
}

void MonkeyJourney::haveATroubledPost() {
    if (!server.awaited().empty()) return;  // else the game would wait for minutes, and rightly so
    switch (_chance.integer(0, 3)) {
        case 0: {
            auto times = static_cast<int>(_chance.integer(1, 6));
            note("the next replies get lost: " + std::to_string(times));
            return server.loseNextReply(JourneyServer::anyCommand, times);
        }
        case 1:
            note("the next reply is late");
            return server.delayNextReply(JourneyServer::anyCommand, 8);
        default:
            if (isFair()) {
                note("the next reply is a little late");
                return server.delayNextReply(JourneyServer::anyCommand, 2);
            }
            note("the next command is refused");
            return server.refuseNext(JourneyServer::anyCommand, refusal);
    }
}

// Each answer comes, but for a minute or two it takes its time.
void MonkeyJourney::haveASlowLine() {
    double delay = _chance.number(2, 8), length = _chance.number(minute, 2 * minute);
    note("each answer takes " + std::to_string(delay) + " seconds");
    server.setDelay(delay);
    _quickAgain = _played + length;
}

// Nothing seems to have happened: so he leaves, and comes back by the same way.
void MonkeyJourney::doItAgain() {
    if (_tapped.empty()) return;
    auto steps = static_cast<size_t>(_chance.integer(1, static_cast<int64_t>(_tapped.size()) + 1));
    for (size_t i = 1; i < steps; ++i) goBack();
    std::vector<Doors::Door> again(_tapped.end() - static_cast<ptrdiff_t>(steps), _tapped.end());
    for (const Doors::Door& door : again) {
        note("tap again " + door.name);
        robot.tapAt(door.point);
        run(_chance.number(0.3, 1.2));
    }
}

void MonkeyJourney::comeByALink() {
    static constexpr std::array links{"viewProfile/1",
                                      "bonusCode/MARIGOLD",
                                      "bonusCode/nothing",
                                      "emailOptIn/1",
                                      "modalOpen/modal_daily_reward",
                                      "modalOpen/modal_languages",
                                      "modalOpen/other",
                                      "messagingPushPrompt/pushPrompt"};
    std::string link = links[static_cast<size_t>(_chance.integer(0, links.size()))];
    note("a link: " + link);
    AppEvents::current().onLink("marigale://" + link);
}

// As tables, letters and news may do, but not in the middle of a lesson.
void MonkeyJourney::openFromAnywhere() {
    if (!Game::Me() || !(Game::inLobby() || Game::inRound()) || !Tutorial::Running().empty()) return;
    if (Scene::current().findComponent<ModalProgressionShop>() || ModalClubView::IsClubOpen()) return;
    bool shop = Game::inRound() || _chance.percent(50);
    note(shop ? "the shop opens" : "the club opens");
    shop ? Helpers::OpenShop(static_cast<int32_t>(_chance.integer(0, 6))) : Helpers::OpenClub();
}

void MonkeyJourney::hearFromAFriend() {
    if (!Game::Me()) return;
    static constexpr std::array words{"ONLINE", "HI", "HIB", "MSG", "GIFT", "FREQ", "FACC"};
    const char* word = words[static_cast<size_t>(_chance.integer(0, words.size()))];
    note(std::string("a friend's game says ") + word);
    SocketManager::receiveFrame("p2p", {{"cmd", word}, {"from", "900001"}, {"_n", "Mabel"}, {"_p", ""}});
}

// He goes on with another device of his.
void MonkeyJourney::playElsewhere() {
    if (!Game::Me() || _onlineAgain > _played) return;
    note("begins to play on another device");
    server.inside([player = *Convert::parseInteger(me().id)](PracticeGame& game) {
        Accounts& accounts = game.store().accounts;
        accounts.visit(player, accounts.session(accounts.open(player, Accounts::Session::nothing))->id);
    });
    server.setRow(me(), "personal", "", {{"chat_key", "the other's"}});
    SocketManager::receiveFrame("system", {{"cmd", "sessionExpired"}});
    run(1);
}

// Out of a round or what follows it, by what leads on. A lesson has its own way.
void MonkeyJourney::goHome() {
    auto free = [] { return !Context::Get<BingoState>() || !Tutorial::Running().empty(); };
    if (free()) return;
    note("goes home");
    restoreConnection();
    server.forgetMishaps();
    for (double until = now() + minute; now() < until; run(0.4)) {
        if (free()) return;
        if (dialog<ModalAdditionalDaubs>()) {  // whose green button sells some
            back();
            continue;
        }
        if (tapAnyText({"button_leave"}) || tapCross() || tapGreenButton()) continue;
        if (robot.tap("nextLine", 0)) continue;  // of a story's ending
        if (!robot.tap(bookAwaitsTap() ? "inkBook/advance" : "buttons/skip", 0)) back();
    }
    report("in a minute he does not find home");
}

// After a round the back key rests, and green buttons only lead deeper into shops.
bool MonkeyJourney::tapCross() {
    std::vector<Object*> crosses = Reach::objectsAt("close");
    auto free = std::ranges::find_if(crosses, [](Object* cross) { return Reach::answers(*cross); });
    if (free != crosses.end()) robot.tapAt((*free)->worldRect().centre());
    return free != crosses.end();
}

Vec2 MonkeyJourney::anyPoint() {
    const PlatformProfile& screen = PlatformProfile::current();
    auto x = static_cast<float>(_chance.number(0, screen.width));
    return {x, static_cast<float>(_chance.number(0, screen.height))};
}

double MonkeyJourney::anyAbsence() {
    static constexpr std::array lengths{0.0, 1.0, 10.0, minute, 10 * minute, hour, 7 * hour, day, 3 * day, 8 * day};
    return lengths[static_cast<size_t>(_chance.integer(0, lengths.size()))];
}

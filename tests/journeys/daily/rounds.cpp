#include "base/time/clock.hpp"
#include "base/time/random.hpp"
#include "base/value/convert.hpp"
#include "bingo/caller/bingo_ball_caller.hpp"
#include "bingo/flow/bingo_state.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/power_up_manager.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "features/progression/story/story.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "lobby/pregame/dialogs/modal_progression_pre_game.hpp"
#include "room/offers/modal_additional_daubs.hpp"
#include "tests/journeys/daily/daily_player.hpp"

namespace {
constexpr int purseId = 27;

Story currentStory() {
    std::vector<Story> all = Story::all();
    for (const Story& story : all)
        if (!story.isRestored()) return story;
    return all.back();
}

TypeRowPtr roomOf(int story, int light) {
    return TypeSelect::Select("bingo_rooms", 10 * (story - 1) + light);
}

int64_t costOf(const TypeRow& room, int cards) {
    return static_cast<int64_t>(room.getZML("cost_ml", static_cast<float>(cards))->target());
}
}  // namespace

// Ten minutes of balls, and of what follows them. Each round is played to its end, and none is begun that would mostly
// lie beyond.
void DailyPlayer::playRounds() {
    constexpr double tenMinutes = 600;
    double seconds = 0;
    for (double played = 0; played + seconds / 2 < tenMinutes && !HasFatalFailure();) {
        double waited = 0;
        for (; !canPay() && waited < 20 * minute; waited += 10) run(10);
        diary.longestWait = std::max(diary.longestWait, waited / minute);
        seconds = playRound();
        played += seconds;
        diary.minutes += seconds / minute;
        noteProgress();
    }
}

bool DailyPlayer::canPay() {
    return storedAmount(purseId) >= costOf(*roomOf(currentStory().number(), 1), _habits.cards);
}

// The brightest that is open and that he thinks he can afford; Candlelight always is.
int DailyPlayer::brightestLight() {
    int story = currentStory().number();
    for (int light = 5; light > 1; --light) {
        TypeRowPtr room = roomOf(story, light);
        bool open = !room->hasColumn("req_ml") || room->getZML("req_ml")->canAfford();
        if (open && costOf(*room, _habits.cards) <= _habits.stake * static_cast<double>(storedAmount(purseId)))
            return light;
    }
    return 1;
}

double DailyPlayer::playRound() {
    constexpr double around = 25;  // seconds for the choice of cards and for what follows the balls
    auto counted = [this](const char* deed) {
        return Convert::integer(stored("stats", std::string("total_") + deed)["c"]).value_or(0);
    };
    Diary::Round round;
    round.day = _day;
    round.light = brightestLight();
    round.cards = _habits.cards;
    int64_t bingos = counted("call_bingos"), ink = counted("earn_ink"), chests = diary.tokens["chests"];
    double began = now();
    int64_t purse = storedAmount(purseId);

    int story = currentStory().number();
    for (double end = now() + 2 * minute; now() < end && !dialog<ModalProgressionPreGame>(); run(1.5))
        if (atRest() ? !tapAnyText({"button_play"}) : !leadOn()) back();
    std::string cards = "cards" + std::to_string(round.cards);
    for (double end = now() + minute; now() < end && !answers(cards); run(1))
        tapNow("DialogTapBlocker");  // of a lesson
    tap(cards);
    tapLight(round.light);
    if (!waitForPlay()) return around;
    round.stake = purse - storedAmount(purseId);
    EXPECT_EQ(stored("personal")["last_bingo_room"], Value(roomOf(story, round.light)->id())) << "day " << _day;
    Ref<BingoBallCaller> caller = Context::Get<BingoBallCaller>();
    watchTheBalls();
    Clock::current().setSecondsPerFrame(secondsPerFrameOfARound);
    while (caller && !postGame()) {
        round.balls = static_cast<int>(caller->history().size());
        if (auto* offer = dialog<ModalAdditionalDaubs>();
            offer && offer->introComplete() && *offer->AddtionalDaubsActive)
            back();
        run(0.5);
        if (now() > began + 20 * minute) {
            ADD_FAILURE() << "the round does not end";
            break;
        }
    }
    Clock::current().setSecondsPerFrame(secondsPerFrame);
    double ended = now();
    goHome();

    round.bingos = counted("call_bingos") - bingos;
    round.ink = counted("earn_ink") - ink;
    round.chests = diary.tokens["chests"] - chests;
    round.seconds = now() - ended;
    diary.rounds.push_back(round);
    return round.balls * (round.cards > 2 ? 4 : 3) + around;
}

// He daubs what he has noticed, and uses each power-up as soon as it is charged.
void DailyPlayer::watchTheBalls() {
    Context::Get<BingoBallCaller>()->onBallCalled.add([missed = _habits.missed](const CalledBall& ball) {
        ActiveCards& cards = *Context::Get<ActiveCards>();
        for (BingoCard* card : cards.bingoCards()) {
            if (!Random::current().percent(100 * missed)) card->requestDaub(ball);
            cards.player().powerUpManager()->requestUse();
        }
    });
}

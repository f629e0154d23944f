#include "bingo/player/active_cards.hpp"
#include "data/user/user.hpp"
#include "features/toasts/toast.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "lobby/observers/main_observers.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "lobby/queue/main_queue.hpp"
#include "room/card/bingo_card_placer.hpp"
#include "room/card/shared_bingo_card.hpp"
#include "room/hall/modal_bingo_room.hpp"
#include "tests/journeys/support/round_journey.hpp"

using Zolvane::Tutorial::Tutorial;

namespace {
// A newcomer's evening. What he is shown is noted in its order: dialogs by their keys, "later" where he may refuse, and
// the lessons of the lobby by their names.
class FirstEveningJourney : public RoundJourney {
protected:
    void watchDialogs() {
        MonoModal::OnModalOpen->add([this](MonoModal& dialog) {
            if (dialog.type()) note(dialog.type()->getString("key").string());
        });
    }
    void note(const std::string& what) {
        if (_evening.empty() || _evening.back() != what) _evening.push_back(what);
    }
    void lookForLessons() {
        if (shows("button_later")) note("later");
        for (const char* lesson : {"firstSpin", "firstGift", "firstLetter", "firstBonusGame", "firstEvent"})
            if (std::ranges::any_of(Tutorial::Running(), [&](auto& each) { return each->name() == lesson; }) &&
                timesOf(lesson) == 0)
                note(lesson);
    }
    ptrdiff_t timesOf(std::string_view what) { return std::ranges::count(_evening, what); }
    bool isUnlock(size_t at) { return _evening[at].find("unlocked") != std::string::npos; }

    // Takes and opens whatever he is offered until he is in the lobby with nothing left to do, or in his Rooms, and
    // looks at each new thing. Only the bonus games he leaves for later.
    void followAll(Where where = Where::current()) {
        constexpr int patience = 8;
        auto done = [this] { return atRest() || timesOf("modal_rooms") > 0; };
        int idle = 0;
        for (double end = now() + 6 * minute; now() < end && !done() && !HasFailure(); run(0.5)) {
            lookForLessons();
            if (std::exchange(_seen, _evening.size()) != _evening.size()) {
                bool takesTime = isUnlock(_evening.size() - 1) || _evening.back() == "modal_postgame_summary";
                look(_evening.back(), takesTime ? 6 : 2, where);
                lookForLessons();
            }
            bool ledOn = (shows("unlock_bonus_games") && tapAnyText({"button_later"})) ||
                         (!Tutorial::Running().empty() && followHand(0.5, where)) ||
                         tapAnyText({"button_show_me", "button_open", "button_collect", "button_continue", "okay",
                                     "button_leave", "rating_not_enjoying", "rating_not_now"}) ||
                         (bookAwaitsTap() && robot.tap("advance", 0));
            idle = ledOn ? 0 : idle + 1;
            if (idle > 0 && idle % patience == 0) back();
        }
        waitFor(done, 5, where);
    }
    static bool atRest() {
        auto* queue = Context::Get<MainQueue>();
        return queue && queue->completed() && ModalScreenTransition::isAway() && MonoModal::OpenModals().empty() &&
               Context::Get<MainObservers>()->isIdle() && Tutorial::Running().empty();
    }

    std::vector<std::string> _evening;

private:
    size_t _seen = 0;
};
}  // namespace

TEST_F(FirstEveningJourney, EachThingIsIntroducedAfterTheResultsAndBeforeHeMeetsIt) {
    begin({.popUps = true, .unlocks = true, .firstPlay = true, .waits = false});
    enterAsGuest();
    tap("answers/new");
    for (double end = now() + 4 * minute; now() < end && !postGame();)
        if (!followHand(0.5)) takeHelp();
    skipToNextRound();
    waitFor([] { return Toast::Showing(); }, 3);
    look("an honour for the first bingo");

    tapText("pregame_title");
    tap("cards4");
    tapLight(1);
    waitForPlay();
    look("four cards", 4);
    for (SharedBingoCard* card : Context::Get<ActiveCards>()->cards())
        EXPECT_FALSE(ModalBingoRoom::current()->bingoCardPlacer()->isInvisible(*card));
    playUntil([] { return postGame() != nullptr; });
    watchDialogs();
    int rounds = 1;
    for (followAll(); Game::Me()->getLevel() < 5 && !HasFailure(); followAll(), ++rounds)
        arriveAfterRound(rounds % 2 ? Outcome{.room = 131, .dialog = "room_classic", .cards = 4, .rows = 12}
                                    : Outcome{.cards = 4, .rows = 12});

    std::string all;
    for (const std::string& each : _evening) all += each + "\n";
    SCOPED_TRACE(all);
    EXPECT_EQ(timesOf("modal_postgame_summary"), rounds);
    for (size_t i = 1; i < _evening.size(); ++i) {
        if (isUnlock(i)) EXPECT_TRUE(isUnlock(i - 1) || _evening[i - 1] == "modal_postgame_summary") << _evening[i];
        if (_evening[i].starts_with("first")) EXPECT_EQ(_evening[i - 1], "later") << _evening[i];
    }
    for (auto [introduction, thing] : {std::pair{"feature_unlocked_daily_gift", "modal_daily_reward"},
                                       {"events_unlocked", "event_education_7"},
                                       {"feature_unlocked_rooms", "modal_rooms"}})
        EXPECT_LT(std::ranges::find(_evening, introduction), std::ranges::find(_evening, thing)) << thing;
    EXPECT_NE(send("RollCall", {{"rollCall", 11000}})["code"], Value(1)) << "he knows that each week has an event";
}

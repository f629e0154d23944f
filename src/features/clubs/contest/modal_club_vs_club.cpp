/*
 * Shows the weekly contest of clubs on four pages, each with its own state. init enters
 * StateLoading, whose answer fills the contributions, builds the tabs and shows the ranking;
 * tabSelect then moves between the states. The page decides which end time the countdown uses: the
 * shown week's on the ranking, the running week's elsewhere. tick keeps the clock and calls init
 * again when the club's room has moved on to another week, so init must be able to run repeatedly
 * on one dialog.
 */
#include "features/clubs/contest/modal_club_vs_club.hpp"

#include "base/text/format.hpp"
#include "base/value/json.hpp"
#include "common/format/dates.hpp"
#include "common/format/durations.hpp"
#include "common/game/session.hpp"
#include "data/types/type_select.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/draw/image.hpp"
#include "engine/ui/button.hpp"
#include "features/clubs/contest/contest_rows.hpp"
#include "features/clubs/contest/modal_scoring.hpp"
#include "features/clubs/hub/modal_club_view.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/core/countdown.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/tabs/tab_control.hpp"
#include "net/commands/live/contests.hpp"
#include "net/commands/social/clubs.hpp"
#include "net/pipeline/server_time.hpp"

using Versus = ModalClubVsClub;

const ClassInfo Versus::info(
    "ModalClubVsClub", &MonoModalAnimated::info, makes<Versus>(),
    {field("_textScoreTitle", &Versus::_textScoreTitle), field("_textWeeklyPoints", &Versus::_textWeeklyPoints),
     field("_textNextPoints", &Versus::_textNextPoints), field("_collectionsCompleted", &Versus::_collectionsCompleted),
     field("_timeLeft", &Versus::_timeLeft), field("_timeOver", &Versus::_timeOver),
     field("_textNoPointsContribs", &Versus::_textNoPointsContribs), field("_timeSash", &Versus::_timeSash),
     field("_notice", &Versus::_notice), field("_buttonHistoryLeft", &Versus::_buttonHistoryLeft),
     field("_buttonHistoryRight", &Versus::_buttonHistoryRight), field("_grid2", &Versus::_grid2),
     field("_gridContrib2", &Versus::_gridContrib2), field("_leaderboardAllTime2", &Versus::_leaderboardAllTime2),
     field("_prizes", &Versus::_prizes), field("_tabs", &Versus::_tabs)},
    {method("tapHistoryLeft", &Versus::tapHistoryLeft), method("tapHistoryRight", &Versus::tapHistoryRight),
     method("tapScoreBreakdown", &Versus::tapScoreBreakdown)});

namespace {
constexpr int32_t clubContest = 1, placesShown = 10;

const DialogSample contestOfClubs("modal_club_versus_club", [] {
    Server::ClubCollection(false, [](const ServerRequest& reply) {
        auto week = static_cast<int32_t>(reply["collection"]["id"].integer());
        Versus::Make([week](Versus& contest) { contest.init(week); });
    });
});

// Entries that are not maps are dropped, and a value that is no list gives an empty vector, so
// callers can treat a missing field as an empty ranking.
std::vector<Map> mapsIn(const Value& list) {
    std::vector<Map> maps;
    if (const List* entries = list.ifList())
        for (const Value& entry : *entries)
            if (const Map* map = entry.ifMap()) maps.push_back(*map);
    return maps;
}
// The caller chooses what a missing field means: 0 for times, which tick takes as unknown for an
// end, and -1 for the ids of neighbouring weeks.
int32_t wholeIn(const ServerRequest& reply, std::string_view key, int32_t missing) {
    return reply[key].none() ? missing : static_cast<int32_t>(reply[key].integer());
}
}  // namespace

// States

class Versus::ParentState : public StateOf<Versus> {};

class Versus::StateLoading : public ParentState {
    void enter() override {
        ServerBase::EventLeadersByType(clubContest, whileHere([this](const ServerRequest& reply) {
                                           _m->showContributions();
                                           _m->showTabs();
                                           // Has to come last: showTabs selects the first tab,
                                           // which clears the notice, and would wipe out the error
                                           // that showScores puts there after a failure.
                                           _m->showScores(reply);
                                       }),
                                       0, placesShown, false, false);
    }
};

class Versus::StateScores : public ParentState {};
class Versus::StateContributions : public ParentState {
    void enter() override { _m->showContributions(); }
};
class Versus::StateHelp : public ParentState {
    void enter() override { _m->showHelp(); }
};
class Versus::StateAllTime : public ParentState {
    void enter() override {
        // Borrows the loading page's object without entering its state. Entering StateLoading
        // would fetch the ranking and bring the player back to the first tab.
        _m->showStateObject("StateLoading");
        Server::ClubLeaders(whileHere([this](const ServerRequest& reply) {
            _m->showStateObject("StateAllTime");
            _m->showAllTime(reply);
        }));
    }
};

// Opening

void Versus::Make(Step<Versus> initialization, const Text& prefabKey) {
    MonoModal::Make<Versus>(std::move(initialization), prefabKey);
}

// Serves for the opening and for a change of week. Setting _firstTimeSet again lets the next
// answer for offset 0 replace the running week's start and end.
void Versus::init(int32_t scheduleId) {
    _scheduleId = scheduleId;
    _historyOffset = 0;
    _firstTimeSet = true;
    for (const auto& button : {_buttonHistoryLeft, _buttonHistoryRight}) restWhileAsked(*button, "EventLeaders");
    if (ModalClubView* hub = ModalClubView::Open()) _endTimeScores = _endTimeHelp = hub->endTime();
    toState<StateLoading>();
    tick();  // the club's room knows the time before the answer comes
}

void Versus::showTabs() {
    std::vector<Map> tabs;
    auto add = [&](const char* name, const char* icon) {
        // Ids count up from 1 in the order of the calls, as the size is read before the push: the
        // first tab gets 1, the fourth 4. tabSelect relies on these numbers, so a new or moved tab
        // needs a change there too.
        tabs.push_back({{"id", std::ssize(tabs) + 1}, {"name", StringLocalized(name).value()}, {"icon", icon}});
    };
    add("scores_tab", "icons/trophy");
    add("contributions_tab", "icons/friends");
    add("info_tab", "icons/club");
    add("all_time_tab", "icons/star");
    _tabs->clear();
    _tabs->fillWith(tabs);
    for (const Map& tab : tabs)
        _tabs->getTab(static_cast<int32_t>(tab["id"].integer()))->find<Image>("icon")->setPicture(tab["icon"].text());
    _tabSelected = _tabs->onTabSelected.add(this, &Versus::tabSelect);
    tabSelect(1);
}

void Versus::tabSelect(int32_t id) {
    // Clears what the page before has said, since the notice is shared by the pages.
    say("");
    if (id == 1) toState<StateScores>();
    if (id == 2) toState<StateContributions>();
    if (id == 3) toState<StateHelp>();
    if (id == 4) toState<StateAllTime>();
    // The state decides which end time counts, so the clock is redrawn at once instead of at the
    // next second.
    tick();
}

void Versus::say(const Text& key) {
    _notice->object().setActive(!key.empty());
    if (!key.empty()) _notice->setText(StringLocalized(key).value());
}

// The ranking

void Versus::tapHistoryLeft() {
    updateScores(_historyOffset + 1);
}
void Versus::tapHistoryRight() {
    // The offset counts weeks back from the running one: 2 becomes 1, and 0 stays 0, which simply
    // fetches the running week again.
    updateScores(std::max(0, _historyOffset - 1));
}

void Versus::updateScores(int32_t historyOffset) {
    if (!state<StateScores>()) return;
    // Set before the request goes out, because showScores reads it to tell whether the answer is
    // about the running week.
    _historyOffset = historyOffset;
    ServerBase::EventLeadersByType(clubContest,
                                   whileAlive(this, [this](const ServerRequest& reply) { showScores(reply); }),
                                   historyOffset, placesShown, false, false);
}

void Versus::showScores(const ServerRequest& reply) {
    if (!reply.wasSuccessful()) {
        _buttonHistoryLeft->setInteractable(true);
        _buttonHistoryRight->setInteractable(true);  // the running week is asked for again
        _grid2->clear();
        return say("game_error");
    }
    say("");
    _endTimeScores = wholeIn(reply, "endTime", 0);
    // The exchange runs only when the offset is 0, so an answer about an earlier week does not use
    // up the flag. Later answers for the running week leave the help page's times alone until init
    // sets the flag again.
    if (_historyOffset == 0 && std::exchange(_firstTimeSet, false)) {
        _startTimeHelp = wholeIn(reply, "startTime", 0);
        _endTimeHelp = _endTimeScores;
    }
    _t.dispose();
    _t = eachSecond(this, [this] { tick(); });

    int32_t older = wholeIn(reply, "prev_event_id", -1);
    _buttonHistoryLeft->setInteractable(older != -1);
    // The arrow is already enabled by the id alone; this second request can still disable it.
    if (older != -1) checkOlderWeek(older);
    _buttonHistoryRight->setInteractable(wholeIn(reply, "next_event_id", -1) != -1);

    std::vector<Map> clubs = mapsIn(reply["scores"]);
    // The player's own club goes below the list when it is not among the top. With in_top at 1 it
    // is already in "scores" and would appear twice.
    if (const Map* mine = reply["me"].ifMap(); mine && reply["in_top"].integer() != 1) clubs.push_back(*mine);
    _grid2->clear();
    _grid2->fillWith<MonoChicklet>(clubs, [](MonoChicklet& row, const Map& club) { row.initData(club); });
}

// Fetches the older week by its id just to read its start time, and disables the left arrow if
// that still lies ahead. A failed answer leaves the arrow as showScores set it.
void Versus::checkOlderWeek(int32_t eventId) {
    auto check = [this](const ServerRequest& reply) {
        if (reply.wasSuccessful())
            _buttonHistoryLeft->setInteractable(Helpers::UnixSystemTime() >= wholeIn(reply, "startTime", 0));
    };
    ServerBase::EventsLeaders(eventId, whileAlive(this, check), 0, placesShown, false, false);
}

// When the week ends while somebody looks on, the club's room has the next one.
void Versus::tick() {
    // For an earlier week on the ranking page `left` is negative: an end of 1000 at time 1060
    // gives -60, and the text for a finished week is shown instead of a countdown.
    int32_t end = state<StateScores>() ? _endTimeScores : _endTimeHelp, left = end - ServerTime::Now();
    _timeSash->setActive(end != 0);
    if (end == 0) return;  // nobody has said
    _textScoreTitle.apply(
        {Helpers::formatDate(Helpers::unixTimeStampToDateTime(end), StringLocalized("date_medium").value().view())});
    left > 0 ? _timeLeft.apply({Helpers::TimeToHuman(left)}) : _timeOver.apply({});
    ModalClubView* hub = ModalClubView::Open();
    // While loading, init is not started again, since its own call to tick would otherwise lead
    // straight back here whenever the hub names another week. A hub id of 0 is passed over as
    // well.
    if (!state<StateLoading>() && hub && hub->scheduleId() != 0 && hub->scheduleId() != _scheduleId)
        init(hub->scheduleId());
}

// The other pages

void Versus::showContributions() {
    std::vector<TabulonRowPtr> members;
    if (Alliance* club = Game::Me()->alliance())
        members = (*club)["members"]->sort<int64_t>("event_score", TabulonRowSet::Order::Descending);
    // Member rows can still carry the claims of another week. With _scheduleId at 12, a row with
    // claim_schedule 11 is dropped whatever its count.
    std::erase_if(members, [this](const TabulonRowPtr& member) {
        return member->getInt("claim_schedule") != _scheduleId || member->getInt("claim_count") < 1;
    });
    _textNoPointsContribs->setActive(members.empty());
    _gridContrib2->clear();
    _gridContrib2->fillWith<ChickletClubVsClubContribs>(
        members, [](ChickletClubVsClubContribs& row, const TabulonRowPtr& member) { row.initData(member); });
}

TypeRowPtr Versus::pointsOfToday() const {
    TypeTablePtr days = TypeSelect::Select("club_collection_points");
    // Takes the first row whose cut_off is not below the seconds since the week began, so the
    // table must be in ascending order. With cut-offs of 86400 and 172800, 90000 seconds pick the
    // second row. Beyond the last cut-off, the last row holds.
    for (TypeRow& day : days)
        if (day.getInt("cut_off") >= ServerTime::Now() - _startTimeHelp) return day.shared();
    return days->last();
}

void Versus::showHelp() {
    constexpr int32_t aDay = 86400;
    // The division drops the part of a day: 200000 seconds left give 2. After the end the value
    // stays 0. tapScoreBreakdown passes it on to ModalScoring, which turns it into the number of
    // the day.
    _currentDay = std::max(0, _endTimeHelp - ServerTime::Now()) / aDay;
    Alliance* club = Game::Me()->alliance();
    TabulonRowPtr mine = club ? (*club)["members"]->get(Game::Me()->id()) : nullptr;
    // A member row of another week counts as nothing done: points and completed collections are
    // then shown as 0.
    bool thisWeek = mine && mine->getInt("claim_schedule") == _scheduleId;
    int32_t completed = thisWeek ? mine->getInt("claim_count") : 0;
    TypeRowPtr today = pointsOfToday();
    Value points = today ? Json::read(today->getString("points")) : Value();
    auto last = points.ifList() ? static_cast<int32_t>(points.ifList()->size()) - 1 : 0;
    // Beyond the end of the list the last value goes on counting: with 3 values and 5 collections
    // the index is 2. An empty list makes `last` -1, and the inner max keeps the upper bound from
    // falling below the lower.
    _nextPointsIndex = std::clamp(completed, 0, std::max(0, last));
    _textWeeklyPoints.apply({Format::grouped(thisWeek ? mine->getInt("event_score") : 0)});
    _textNextPoints.apply({Format::grouped(points[static_cast<size_t>(_nextPointsIndex)].integer())});
    _collectionsCompleted.apply({Format::grouped(completed)});

    std::vector<TypeRowPtr> prizes;
    for (TypeRow& prize : TypeSelect::Select("club_rewards")) prizes.push_back(prize.shared());
    _prizes->clear();
    _prizes->fillWith<ClubMedalRow>(prizes, [](ClubMedalRow& row, const TypeRowPtr& prize) { row.initData(prize); });
}

void Versus::tapScoreBreakdown() {
    ModalScoring::Make(_currentDay, _nextPointsIndex);
}

void Versus::showAllTime(const ServerRequest& reply) {
    std::vector<Map> leaders = mapsIn(reply["leaders"]);
    // An empty list after a successful answer means that there are no leaders yet; after a failure
    // it is reported as an error.
    if (leaders.empty()) say(reply.wasSuccessful() ? "club_all_time_none" : "game_error");
    _leaderboardAllTime2->clear();
    _leaderboardAllTime2->fillWith<ChickletClubLeaderboard>(
        leaders, [](ChickletClubLeaderboard& row, const Map& leader) { row.initData(leader); });
}

#pragma once

#include "common/localization/text_localized.hpp"
#include "data/types/type_row.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class MonoTray2;
class ServerRequest;
class TabControl;

// The week's contest among all clubs: how they stand and how they stood in earlier weeks, what the members have brought
// in, what the next collection scores, and who has won most of all time.
class ModalClubVsClub : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalClubVsClub> initialization, const Text& prefabKey = "modal_club_versus_club");
    void init(int32_t scheduleId);

    void tabSelect(int32_t id);
    void tapHistoryLeft();  // to the week before
    void tapHistoryRight();
    void tapScoreBreakdown();

private:
    class ParentState;
    class StateLoading;
    class StateScores;
    class StateContributions;
    class StateHelp;
    class StateAllTime;

    void showTabs();
    void showContributions();
    void updateScores(int32_t historyOffset);
    void showScores(const ServerRequest& reply);
    void checkOlderWeek(int32_t eventId);
    void showHelp();
    void showAllTime(const ServerRequest& reply);
    void tick();
    void say(const Text& key);  // in the place of an empty list
    TypeRowPtr pointsOfToday() const;

    // Authored.
    TextLocalized _textScoreTitle, _textWeeklyPoints, _textNextPoints, _collectionsCompleted, _timeLeft, _timeOver;
    Ref<Object> _textNoPointsContribs, _timeSash;
    Ref<Label> _notice;
    Ref<Button> _buttonHistoryLeft, _buttonHistoryRight;
    Ref<MonoTray2> _grid2, _gridContrib2, _leaderboardAllTime2, _prizes;
    Ref<TabControl> _tabs;

    int32_t _scheduleId = 0, _historyOffset = 0;
    int32_t _startTimeHelp = 0, _endTimeHelp = 0;  // of the running week
    int32_t _endTimeScores = 0;                    // of the one that is shown
    int32_t _currentDay = 0;                       // how many whole days are left
    int32_t _nextPointsIndex = 0;
    bool _firstTimeSet = true;
    TickingTimer _t;
    ScopedConnection _tabSelected;
};
